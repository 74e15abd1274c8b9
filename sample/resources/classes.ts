import { changesOf, members, Refusal, reply, seed, textOf, type Resource, type Row, type World } from '../kit'

interface SchoolClass extends Row {
  name: string
  email: string
  seats: number | null
  open: boolean
}

/** What the pages of the kit that are models for others list and edit. */
export const classes: Resource<SchoolClass> = { attributes: ['name', 'email', 'seats', 'open'] }

seed((world) => {
  for (const year of [1, 2, 3, 4, 5, 6])
    for (const letter of 'AB') {
      const email = `turma.${year}${letter.toLowerCase()}@escola.example`
      world.classes.add({ name: `${year}º ano ${letter}`, email, seats: 30, open: true })
    }
})

function readClass(world: World, attributes: Record<string, unknown>, id?: number): Partial<SchoolClass> {
  const changes = changesOf<SchoolClass>(attributes, 'name', 'email', 'seats', 'open')
  const isTaken = world.classes.where('name', textOf(changes.name)).some((other) => other.id !== id)
  if (isTaken) throw new Refusal(422, { code: 'taken', attribute: 'name' })
  return changes
}

members.get('classes', ({ world }) => reply('classes', world.classes.all))

members.post('classes', ({ world, attributes }) =>
  reply(
    'classes',
    world.classes.add({ name: '', email: '', seats: null, open: true, ...readClass(world, attributes) }),
  ),
)

members.put('classes/:id', ({ world, params, attributes }) => {
  const record = world.classes.get(params.id)
  return reply('classes', world.classes.update(record, readClass(world, attributes, record.id)))
})

members.delete('classes/:id', ({ world, params }) => {
  world.classes.remove(world.classes.get(params.id))
})

/** Answers with what it has taken. */
members.post('classes/:id/relationships/videos', ({ world, user, body }) =>
  reply(
    'videos',
    (body as { data: { id: number }[] }).data.map(({ id }) => world.videos.get(id, { userId: user.id })),
  ),
)
