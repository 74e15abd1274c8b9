import { QSpinner } from 'quasar'
import { defineAsyncComponent, h, ref, type AsyncComponentLoader, type Component } from 'vue'
import { Button } from '@/elements'
import { rootStore } from '@/store'

const spinner = () =>
  h(QSpinner, { color: 'primary', size: '34px', thickness: 5, 'aria-label': 'Carregando' })

/** A new release has other files, and only a start anew finds them. */
const wayOut = () =>
  h('div', { role: 'alert', class: 'text-center q-pa-md' }, [
    h(
      'p',
      'Não foi possível carregar o conteúdo. Ao tentar novamente, o que ainda não foi salvo será perdido.',
    ),
    h(Button, { type: 'button', flat: true, onClick: () => location.reload() }, () => 'Tentar novamente'),
  ])

const patient = <T extends Component>(loader: AsyncComponentLoader<T>, failures = ref(0)) => ({
  loader,
  onError(_: Error, retry: () => void) {
    failures.value++
    setTimeout(retry, 3000)
  },
})

/** A part too large to wait for: it comes when it is first shown, without a connection when that is back. */
export function onDemand<T extends Component>(load: AsyncComponentLoader<T>) {
  const failures = ref(0)
  const loadingComponent = () =>
    h('div', { style: 'display: grid; place-items: center; min-height: 200px' }, [
      failures.value > 1 && rootStore.getters.isOnline ? wayOut() : spinner(),
    ])
  return defineAsyncComponent<T>({ ...patient(load, failures), loadingComponent })
}

/** The same for what nobody waits for. */
export const inBackground = <T extends Component>(load: AsyncComponentLoader<T>) =>
  defineAsyncComponent<T>(patient(load))
