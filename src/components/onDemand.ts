import { QSpinner } from 'quasar'
import { defineAsyncComponent, h, type Component } from 'vue'

const spinner = () =>
  h('div', { style: 'display: grid; place-items: center; min-height: 200px' }, [
    h(QSpinner, { color: 'primary', size: '34px', thickness: 5, 'aria-label': 'Carregando' }),
  ])

/** A part too large to wait for: it comes when it is first shown, without a connection when that is back. */
export const onDemand = <T extends Component>(load: () => Promise<{ default: T }>) =>
  defineAsyncComponent<T>({
    loader: load,
    loadingComponent: spinner,
    onError: (_, retry) => void setTimeout(retry, 3000),
  })
