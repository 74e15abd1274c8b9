import { originOf } from '@/helpers/hosts'
import { latest } from '@/helpers/latest'
import { toCamelCase } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { send } from '../send'
import type { RootContext } from '../typing'
import { institutionOf } from './institution'

type Context = RootContext<object>

const details = latest()

/** Leaves time to read where the page is about to go. */
const SECONDS_BEFORE_MOVE = 5

interface ImageChange {
  isIcon: boolean
  isImage: boolean
  removing: boolean
}

function savedText({ isIcon, isImage, removing }: ImageChange): string {
  if (isIcon) {
    return removing
      ? 'Ícone foi removido com sucesso do perfil da conta.'
      : 'Ícone foi adicionado com sucesso ao perfil da conta.'
  }
  if (isImage) {
    return removing
      ? 'Logo removida com sucesso do perfil da conta.'
      : 'Logo adicionada com sucesso ao perfil da conta.'
  }
  return 'As informações de sua conta foram salvas com sucesso.'
}

/** What administrators settle of the current institution. */
export default {
  actions: {
    async requestInstitutionDetails({ dispatch }: Context, id: number | string): Promise<HttpResult> {
      const [result, isNewest] = await details.read(() => send(apiClient.get('')))
      if (isNewest) await dispatch('setCurrentInstitution', institutionOf(result, id))
      return result
    },

    async saveInstitutionDetails(
      { dispatch }: Context,
      {
        institution,
        deleteImageAction = { isIcon: false, isImage: false, removing: false },
      }: { institution: Record<string, unknown> & { id: number | string }; deleteImageAction?: ImageChange },
    ): Promise<HttpResult> {
      const result = await send(
        apiClient.put('', { data: { type: 'institutions', attributes: institution } }),
      ).finally(details.change)
      // What wasn't sent may have been saved by a later request that was answered before.
      const sent = Object.keys(institution).map((name) => toCamelCase(name))
      const saved = Object.entries(institutionOf(result, institution.id))
      const news = Object.fromEntries(saved.filter(([name]) => sent.includes(name)))
      await dispatch('setCurrentInstitution', news)
      await dispatch('newAlert', { context: 'success', html: savedText(deleteImageAction) })
      return result
    },

    /** The app lives under the alias: the page moves to its new address. */
    async changeSubdomainAlias({ dispatch }: Context, alias: string): Promise<void> {
      await send(apiClient.put('', { data: { type: 'institution', attributes: { subdomain_alias: alias } } }))
      await dispatch('setCurrentInstitution', { subdomainAlias: alias })
      await dispatch('newAlert', {
        context: 'success',
        html: `A URL de acesso da conta foi alterada com sucesso. Você será redirecionado em ${SECONDS_BEFORE_MOVE} segundos.`,
      })
      setTimeout(
        () => location.assign(`${originOf(alias)}/#/institution/configuration`),
        SECONDS_BEFORE_MOVE * 1000,
      )
    },
  },
}
