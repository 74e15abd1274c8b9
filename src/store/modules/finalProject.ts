import { addRecord, sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { storageKey } from '@/helpers/storageKey'
import { apiClient } from '@/services/clients'
import type { ApiDocument, ApiResource, HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { fetchInto } from '../fetchInto'
import { ofProcess, writeToProcess } from '../ofProcess'
import { ask, send } from '../send'
import { createOnce, sendRemoval } from '../sharedRecords'
import type { ModuleContext } from '../typing'

type Id = number | string

/** What the manager says of a project, and how good it is, in percent. */
export interface ProjectRate {
  id: number
  text: string
  value: number
}

/** A file that the participant has handed in. */
interface ProjectAttachment {
  id: number
  title: string
  description: string
  s3Url: string
}

interface State {
  /** Markup; empty without one, and nothing as long as it isn't known. */
  answer: string | undefined
  rate: ProjectRate | undefined
  attachments: ProjectAttachment[]
}

const mutations = {
  setAnswer: (state: State, answer?: string) => void (state.answer = answer),
  setRate: (state: State, rate?: ProjectRate) => void (state.rate = rate),
  setAttachments: (state: State, attachments: ProjectAttachment[]) => void (state.attachments = attachments),
  addAttachment: (state: State, attachment: ProjectAttachment) =>
    void (state.attachments = addRecord(state.attachments, attachment)),
  updateAttachment: (state: State, attachment: ProjectAttachment) =>
    void (state.attachments = state.attachments.map((known) =>
      sameId(known.id, attachment.id) ? attachment : known,
    )),
  deleteAttachment: (state: State, attachmentId: Id) =>
    void (state.attachments = state.attachments.filter(({ id }) => !sameId(id, attachmentId))),
}

interface Project {
  finalProjectId: Id
}
type Answer = Project & { params: Pick<ProjectRate, 'text'> }
type Rate = Project & { params: Pick<ProjectRate, 'text' | 'value'> }
/** What is left out stays. */
type RateChange = Project & { params: Partial<Rate['params']> }
type Attachment = Project & { params: { title: string; description: string; file_name: string } }
type Place = Project & { attachmentId: Id }
type AttachmentChange = Place & { params: Partial<Attachment['params']> }

/** What the participant writes lies under a name that sounds like the grade. */
const answerPath = (id: Id) => path`final_projects/${id}/questions/rate`
const ratePath = (id: Id) => path`final_projects/${id}/rate`
const attachmentsPath = (id: Id) => path`final_projects/${id}/attachments`
const attachmentPath = ({ finalProjectId, attachmentId }: Place) =>
  path`final_projects/${finalProjectId}/attachments/${attachmentId}`

const body = (params: object = {}) => ({ data: { attributes: { ...params } } })

const readText = ({ data }: ApiDocument) => String((data as ApiResource | null)?.attributes?.text ?? '')
const readRate = (document: ApiDocument) => readResource<ProjectRate>({ data: document }, 'rates')
const readAttachment = (document: ApiDocument) =>
  readResource<ProjectAttachment>({ data: document }, 'attachments')!

const answers = latest()
const rates = latest()
const attachments = latest()

/** What is being read may not know of it yet. */
const change = () => [answers, rates, attachments].forEach((reads) => reads.change())

interface Committing {
  commit(mutation: never, payload: never): void
}
type Context = ModuleContext<State, object, typeof mutations>

/** Sends something, and stores what the answer tells. */
const write = <Payload, Name extends keyof typeof mutations>(
  mutation: Name,
  read: (document: ApiDocument) => Parameters<(typeof mutations)[Name]>[1],
  request: (payload: Payload) => Promise<HttpResult>,
) =>
  ofProcess(async ({ commit }: Committing, payload: Payload): Promise<HttpResult> => {
    const result = await ask(request(payload))
    change()
    commit(mutation as never, read(result.data) as never)
    return result
  })

const fetchAttachments = ofProcess(
  fetchInto(mutations, 'setAttachments', 'attachments', (id: Id) => [attachmentsPath(id)], attachments),
)
const addAttachment = write('addAttachment', readAttachment, ({ finalProjectId, params }: Attachment) =>
  apiClient.post(attachmentsPath(finalProjectId), body(params)),
)
const updateAttachment = write('updateAttachment', readAttachment, ({ params, ...place }: AttachmentChange) =>
  apiClient.put(attachmentPath(place), body(params)),
)

/** The final project of the open process: what its participant hands in, and what the manager says of it. */
export default {
  namespaced: true,
  belongsTo: 'process' as const,
  state: (): State => ({ answer: undefined, rate: undefined, attachments: [] }),
  getters: {
    getAnswer: (state: State) => state.answer,
    getRate: (state: State) => state.rate,
    getAttachments: (state: State) => state.attachments,
  },
  mutations,
  actions: {
    'answer/fetch': ofProcess(
      fetchInto(mutations, 'setAnswer', readText, (id: Id) => [answerPath(id)], answers),
    ),
    'answer/create': write('setAnswer', readText, ({ finalProjectId, params }: Answer) =>
      apiClient.post(answerPath(finalProjectId), body(params)),
    ),
    'answer/update': write('setAnswer', readText, ({ finalProjectId, params }: Answer) =>
      apiClient.put(answerPath(finalProjectId), body(params)),
    ),

    'attachments/fetchAll': fetchAttachments,
    'attachments/create': (context: Context, file: Attachment): Promise<HttpResult> => {
      const { finalProjectId, params } = file
      const creation = createOnce(context, {
        place: attachmentsPath(finalProjectId),
        known: context.state.attachments,
        read: async () => (await fetchAttachments(context, finalProjectId)).records,
        // Each upload has a name of its own.
        isMade: ({ s3Url }) => storageKey(s3Url) === params.file_name,
        make: () => addAttachment(context, file),
        takeOver: ({ id, title, description }) =>
          title === params.title && description === params.description
            ? { ok: true }
            : updateAttachment(context, { ...file, attachmentId: id }),
      })
      return writeToProcess(context, creation)
    },
    'attachments/update': (context: Context, change: AttachmentChange): Promise<HttpResult> =>
      writeToProcess(context, updateAttachment(context, change)),
    'attachments/delete': ofProcess(
      async (context: Context, { params, ...place }: Place & { params?: object }): Promise<HttpResult> => {
        const request = sendRemoval(apiClient.delete(attachmentPath(place), {}, { body: body(params) }))
        const result = await writeToProcess(context, request)
        change()
        context.commit('deleteAttachment', place.attachmentId)
        return result
      },
    ),

    'rate/fetch': ofProcess(async ({ commit }: Committing, id: Id): Promise<HttpResult> => {
      const [result, isNewest] = await rates.read(async () => {
        const request = apiClient.get(ratePath(id))
        // As long as there is none, the answer has no body.
        return (await send(request)).status === 204 ? request : ask(request)
      })
      const rate = result.status === 204 ? undefined : readRate(result.data!)
      if (isNewest) commit('setRate' as never, rate as never)
      return result
    }),
    'rate/create': write('setRate', readRate, ({ finalProjectId, params }: Rate) =>
      apiClient.post(ratePath(finalProjectId), body(params)),
    ),
    'rate/update': write('setRate', readRate, ({ finalProjectId, params }: RateChange) =>
      apiClient.put(ratePath(finalProjectId), body(params)),
    ),
  },
}
