/*
 * Serves the videos of a user's portfolio and seeds the lessons that a sample starts with. An
 * upload becomes a video once its file has arrived, and from then on its state follows from dates:
 * nothing marks a video as ready, each answer compares `availableAt` with the clock. Addresses are
 * also worked out per answer, from the upload, the subject or the live date. The seeds go through
 * `addLesson`, which other seeds use too, and add the portfolios before the favorites that look
 * lessons up by title.
 */
import type { MemberCall } from '../access'
import { members, Refusal, reply, seed, signedIn, textOf, type Resource, type Row, type World } from '../kit'
import { readDuration } from '../media/duration'
import type { Context } from '../resource'
import type { Call } from '../router'
import { removePlace } from './channels'
import { HORIZONTE } from './institutions'
import { idOf } from './people'

interface Video extends Row {
  userId: number
  institutionId: number
  /** Sent by somebody; the others are lessons that were there before. */
  uploadId?: number
  title: string
  description: string
  createdAt: Date
  /** In seconds; told once it can be watched. */
  duration: number | null
  /** What its still picture shows. */
  subject: string
  /** A lesson of seven seconds. */
  isShort?: boolean
  /** When it can be watched: never, where it failed. */
  availableAt: Date | null
  /** The start of a live transmission. */
  scheduledAt: Date | null
}

interface Favorite extends Row {
  userId: number
  videoId: number
}

interface VideoView extends Row {
  userId: number
  /** Of the video's place in a channel. */
  placeId: number
  watchtime: number
  excerpts: boolean[]
  createdAt: Date
}

/**
 * The first is the one that `addressOf` takes when no label is given.
 */
const resolutions = ['720p', '480p', '360p']
const transmission = 'https://www.youtube.com/watch?v=aqz-KE-bpKQ'

/**
 * A live date wins over everything else, then the file of an upload, then the stock lesson of the
 * subject. A lesson on "pizza" gives `lessons/pizza/lesson-720p.mp4`, or `lessons/pizza/short.mp4`
 * when it is short. An upload without an output name also falls back to the stock lesson.
 */
function addressOf(video: Video, { world, media }: Context, label = resolutions[0]): string {
  const { uploadId, subject, isShort, scheduledAt } = video
  if (scheduledAt) return transmission
  const sent = world.uploads.find(uploadId)?.outputFileName
  return media.watchAddress(sent ?? `lessons/${subject}/${isShort ? 'short' : `lesson-${label}`}.mp4`)
}

/**
 * Null counts as not available, and so does a date still ahead; a video becomes available by the
 * passing of time, without any update of its record.
 */
const isAvailable = ({ availableAt }: Video) => availableAt !== null && availableAt.getTime() <= Date.now()

/**
 * The record may hold the duration from the start, as it does for uploads; it is held back here
 * until the video can be watched.
 */
export const durationOf = (video: Video) => (isAvailable(video) ? video.duration : null)

export const videos: Resource<Video> = {
  attributes: ['title', 'description', 'createdAt', 'scheduledAt'],
  computed: {
    duration: durationOf,
    available: isAvailable,
    url: (video, context) => addressOf(video, context),
    thumbUrl: ({ subject }, { media }) => media.watchAddress(`lessons/${subject}.svg`),
    // Uploads and short lessons have a single file, so they offer no choice of resolutions.
    multiRez: (video, context) =>
      video.uploadId || video.isShort
        ? []
        : resolutions.map((label) => ({ label, url: addressOf(video, context, label) })),
  },
  meta: { mediumType: ({ scheduledAt }) => (scheduledAt ? 'Live' : undefined) },
  relations: { publisher: { one: 'users', by: 'userId' } },
}

export const favorites: Resource<Favorite> = { attributes: [] }

export const videoViews: Resource<VideoView> = { attributes: [] }

members.get('videos', ({ world, user, institution }) =>
  reply(
    'videos',
    world.videos.where('userId', user.id).filter(({ institutionId }) => institutionId === institution.id),
  ),
)

/** A file that has arrived becomes a video, once: who asks again has missed the answer. */
members.post('videos', ({ world, user, institution, attributes, media }) => {
  // The user's id is part of the lookup, so that nobody makes a video of another user's upload.
  const upload = world.uploads.get(String(attributes.uploadId), { userId: user.id })
  // Checked before the file is looked at: a repeated request gets the video of the first one, and
  // the title and description that it sends are ignored.
  const [known] = world.videos.where('uploadId', upload.id)
  if (known) return reply('videos', known)
  const sent = media.arrived(upload.outputFileName ?? '')
  // An upload that never told its size is compared with the size that arrived, and so passes as
  // soon as there is a file. With a told size of 1000, a file of 900 is refused as incomplete.
  if (!sent || sent.size !== (upload.fileSize ?? sent.size))
    throw new Refusal(422, { code: 'incomplete', attribute: 'upload_id' })
  // The duration is read from the file right away, but `availableAt` lies ahead by the transcoding
  // time, so answers give a null duration until then.
  return reply(
    'videos',
    world.videos.add({
      userId: user.id,
      institutionId: institution.id,
      uploadId: upload.id,
      title: textOf(attributes.title),
      description: textOf(attributes.description),
      createdAt: new Date(),
      duration: readDuration(sent.file),
      subject: 'camera',
      availableAt: new Date(Date.now() + media.transcodingTime),
      scheduledAt: null,
    }),
  )
})

/** One of the user's portfolio in this institution. */
export const findOwnVideo = ({ world, institution, user }: MemberCall, id: number | string) =>
  world.videos.get(id, { userId: user.id, institutionId: institution.id })

members.get('videos/:id', (call) => reply('videos', findOwnVideo(call, call.params.id)))

/**
 * Both texts are written each time, and `textOf` makes an empty one of what is missing: a request
 * with only a title clears the description.
 */
function describe({ world, attributes: { title, description } }: Call, video: Row) {
  const texts = { title: textOf(title), description: textOf(description) }
  return reply('videos', world.videos.update(video, texts))
}

// Callers may send the whole record back, with its camel-case names; only the title and
// description are taken from it.
members.put('videos/:id', (call) => describe(call, findOwnVideo(call, call.params.id)), {
  takesRecords: true,
})
// Asks for the owner alone, not for the institution, and accepts no whole records.
signedIn.put('videos/:id', (call) =>
  describe(call, call.world.videos.get(call.params.id, { userId: call.user.id })),
)

members.delete('videos/:id', (call) => {
  const { world } = call
  const video = findOwnVideo(call, call.params.id)
  // Both refusals come before the first removal, so a refused request changes nothing. A place
  // whose stage is gone doesn't hold the video back, while a single course card does.
  const places = world.evidenceVideos.where('videoId', video.id)
  if (places.some(({ stageId }) => world.growthStages.find(stageId)))
    throw new Refusal(422, { code: 'video_in_active_cicle' })
  if (world.courseCards.where('videoId', video.id).length) throw new Refusal(422, { code: 'video_in_course' })
  for (const place of world.channelVideos.where('videoId', video.id)) removePlace(world, place)
  world.videos.remove(video)
  world.favorites.where('videoId', video.id).forEach((favorite) => world.favorites.remove(favorite))
})

const HOUR = 60 * 60 * 1000
const DAY = 24 * HOUR

/** The last is its age in days. */
export type Lesson = [title: string, subject: string, description?: string, days?: number]

/**
 * The given fields are spread last and win over the defaults: seeds use them to set an id, another
 * institution, or a null `availableAt`. Without them a lesson can be watched from its creation on.
 */
export function addLesson(
  world: World,
  login: string,
  [title, subject, description = '', days = 0]: Lesson,
  fields: Partial<Video> = {},
) {
  const createdAt = new Date(Date.now() - days * DAY)
  return world.videos.add({
    userId: idOf(world, login),
    institutionId: HORIZONTE,
    title,
    description,
    createdAt,
    duration: 52,
    subject,
    availableAt: createdAt,
    scheduledAt: null,
    ...fields,
  })
}

/** Without an age, each is older than the one before. What cycles have used is older than their stages. */
const portfolios: Record<string, Lesson[]> = {
  professor: [
    ['Frações com pizza', 'pizza', 'Metades, terços e quartos: a turma divide a pizza antes de comer.'],
    ['Leitura em roda', 'book', 'Cada criança lê um parágrafo e passa o livro adiante.'],
    ['O ciclo da água', 'water', 'Evaporação e chuva dentro de um pote de vidro.'],
    ['Jogo da tabuada', 'dice', 'Dois dados, uma multiplicação e muita torcida.'],
    ['Mapa do bairro', 'map', 'Da escola até a padaria, com legenda e escala.'],
    ['Feira de ciências', 'flask'],
    ['Ditado de rimas', 'rhymes', 'Uma palavra puxa a outra.'],
    ['Sarau do 5º ano', 'microphone', 'Poemas escritos e lidos pela própria turma.', 90],
  ],
  'aline.cardoso': [
    ['Horta da turma', 'garden', 'Do plantio à primeira colheita de alface.', 3],
    ['Medidas com barbante', 'ruler', 'Quantos palmos tem a sala?'],
    ['Contação de histórias', 'rhymes'],
    ['Roda de conversa', 'rhymes', 'Os combinados da semana, discutidos pelas crianças.', 90],
  ],
  'adriana.lopes': [
    ['Misturas que mudam de cor', 'flask', 'Repolho roxo, limão e bicarbonato.'],
    ['Dobraduras e ângulos', 'ruler'],
  ],
  rede: [['Planejamento entre escolas', 'map', 'Como três escolas montaram juntas o mesmo projeto.']],
  admin: [
    ['Boas-vindas aos professores', 'microphone'],
    ['Como gravar a sua aula', 'camera', 'Luz, som e onde deixar o celular.'],
    ['Canto coral no recreio', 'notes'],
    ['Jogos de lógica', 'dice', 'Três jogos que cabem em vinte minutos.'],
  ],
}

seed((world) => {
  const add = (login: string, lesson: Lesson, fields?: Partial<Video>) =>
    addLesson(world, login, lesson, fields)

  // Notifications lead to these.
  const sequence = 'Do primeiro desenho à última aula, com um exemplo do 2º ano.'
  add('bruna.camargo', ['Como planejar uma sequência didática', 'map', sequence, 4], { id: 2 })
  const circle =
    'Todos falam, ninguém é obrigado: como abrir, conduzir e fechar uma roda com crianças de 4 e 5 anos.'
  // The age is in days, so 0.3 / 24 makes this one 18 minutes old.
  add('bruna.camargo', ['Rodas de conversa com os pequenos', 'rhymes', circle, 0.3 / 24], { id: 4 })

  for (const [login, lessons] of Object.entries(portfolios)) {
    // Lessons without an age get 1.8 days, then 3.5, then 5.2, by their index in the list. An age
    // set by hand doesn't shift those of its neighbours.
    lessons.forEach(([title, subject, description, days], index) =>
      add(login, [title, subject, description, days ?? 1.8 + index * 1.7]),
    )
  }
  // One is still being processed, and one has failed: no list shows them.
  add('professor', ['Aula de campo', 'garden', '', 12], { availableAt: null })
  add('professor', ['Coral da escola', 'notes', '', 14], { availableAt: null })

  // `days` is the age of the record, while `start` counts in milliseconds from now: `HOUR` starts
  // in an hour, -7 * `DAY` started a week ago. The null duration replaces the default of 52
  // seconds.
  const live = (title: string, subject: string, days: number, start: number) =>
    add('bruna.camargo', [title, subject, '', days], {
      scheduledAt: new Date(Date.now() + start),
      duration: null,
    })
  // Needs the exact title of a lesson added above; a title changed there alone finds nothing, and
  // the loop over the favorites then fails on it.
  const titled = (title: string) => world.videos.where('title', title)[0]
  // Building this table also adds the two live lessons, as `live` returns the new video.
  const favorites: Record<string, Readonly<Video>[]> = {
    professor: ['Horta da turma', 'Misturas que mudam de cor', 'Jogos de lógica'].map(titled),
    'adriana.lopes': [titled('Leitura em roda')],
    rede: [
      live('Ao vivo: alfabetização em roda', 'book', 2, HOUR),
      live('Ao vivo: a horta na escola', 'garden', 8, -7 * DAY),
    ],
  }
  for (const [login, list] of Object.entries(favorites))
    for (const { id: videoId } of list) world.favorites.add({ userId: idOf(world, login), videoId })
})
