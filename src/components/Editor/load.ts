import { QSpinner } from 'quasar'
import { defineAsyncComponent, h } from 'vue'

const spinner = () =>
  h('div', { style: 'display: grid; place-items: center; min-height: 200px' }, [
    h(QSpinner, { color: 'primary', size: '34px', thickness: 5, 'aria-label': 'Carregando' }),
  ])

/** The editor is large, and comes when the first one is shown. Without a connection it comes when that is back. */
export const Editor = defineAsyncComponent({
  loader: () => import('./index.vue'),
  loadingComponent: spinner,
  onError: (_, retry) => void setTimeout(retry, 3000),
})
