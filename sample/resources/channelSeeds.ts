import { seed, type World } from '../kit'
import type { Channel } from './channels'
import { HORIZONTE } from './institutions'

const DAY = 24 * 60 * 60 * 1000

type Fields = Pick<Channel, 'name' | 'slug' | 'description' | 'styleType' | 'styleValue'> & Partial<Channel>

seed((world) => {
  const idOf = (login: string) => world.users.where('email', `${login}@escola.example`)[0].id

  function add(maker: string, videos: string[], followers: string[], fields: Fields) {
    const { id: channelId } = world.channels.add({
      institutionId: HORIZONTE,
      makerId: idOf(maker),
      adminType: 'me',
      accessType: 'everyone',
      adminIds: [],
      inviteeIds: [],
      ...fields,
    })
    for (const login of followers) world.channelFollowers.add({ channelId, userId: idOf(login) })
    videos.forEach((title, index) => addPlace(world, channelId, title, index))
  }

  add(
    'admin',
    ['Boas-vindas aos professores', 'Como gravar a sua aula', 'Canto coral no recreio', 'Jogos de lógica'],
    ['professor'],
    {
      name: 'Boas-vindas',
      slug: 'boas-vindas',
      description: 'Tudo para começar bem na escola.',
      styleType: 'gallery',
      styleValue: '/statics/channel/channel-welcome.png',
      adminType: 'everyone',
    },
  )
  add('mentora', ['Roda de conversa'], ['camila.rezende'], {
    name: 'Roda dos mentores',
    slug: 'roda-dos-mentores',
    description: 'Um lugar reservado para quem acompanha outros professores.',
    styleType: 'color',
    styleValue: '#AA94DC',
    accessType: 'invitees',
    inviteeIds: [idOf('camila.rezende')],
  })
  add('professor', [], [], {
    name: 'Oficina de arte',
    slug: 'oficina-de-arte',
    description: 'Tinta, argila e papel na sala de aula.',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-arte.png',
  })
  add('editora', ['Frações com pizza', 'Leitura em roda', 'Horta da turma'], ['aline.cardoso'], {
    name: 'Aulas do Rafael',
    slug: 'aulas-do-rafael',
    description: 'Aulas gravadas no 5º ano.',
    styleType: 'color',
    styleValue: '#5CA9CA',
    adminType: 'invitees',
    adminIds: [idOf('professor'), idOf('aline.cardoso')],
  })
  add('editora', ['Misturas que mudam de cor'], ['professor'], {
    name: 'Planejamento',
    slug: 'planejamento',
    description: 'Sequências didáticas, passo a passo.',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-illustration-04.png',
  })
  add('editora', ['Ao vivo: alfabetização em roda', 'Ao vivo: a horta na escola'], ['professor', 'rede'], {
    name: 'Sala de aula viva',
    slug: 'sala-de-aula-viva',
    description: 'O que acontece nas salas de aula da escola.',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-educacao.png',
  })
})

/** In the order of their age. */
function addPlace(world: World, channelId: number, title: string, days: number) {
  const [{ id: videoId }] = world.videos.where('title', title)
  const id = world.channelVideos.all.length ? undefined : 501
  world.channelVideos.add({ id, channelId, videoId, createdAt: new Date(Date.now() - days * DAY) })
}
