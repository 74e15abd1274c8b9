import { QSpinner } from 'quasar'
import { defineAsyncComponent, h, type AsyncComponentLoader, type Component } from 'vue'

const spinner = () =>
  h('div', { style: 'display: grid; place-items: center; min-height: 200px' }, [
    h(QSpinner, { color: 'primary', size: '34px', thickness: 5, 'aria-label': 'Carregando' }),
  ])

const patient = <T extends Component>(loader: AsyncComponentLoader<T>) => ({
  loader,
  onError: (_: Error, retry: () => void) => void setTimeout(retry, 3000),
})

/** A part too large to wait for: it comes when it is first shown, without a connection when that is back. */
export const onDemand = <T extends Component>(load: AsyncComponentLoader<T>) =>
  defineAsyncComponent<T>({ ...patient(load), loadingComponent: spinner })

/** The same for what nobody waits for. */
export const inBackground = <T extends Component>(load: AsyncComponentLoader<T>) =>
  defineAsyncComponent<T>(patient(load))
