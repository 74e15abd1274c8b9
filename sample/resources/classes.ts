/*
 * Serves the school classes of an institution for listing, creating, changing and deleting, and
 * seeds a set of them. Creating and changing both go through readClass, which refuses a name that
 * another class of the same institution already has. Nothing is written until that check has
 * passed.
 */
import type { MemberCall } from '../access'
import { changesOf, members, Refusal, reply, seed, textOf, type Resource, type Row, type World } from '../kit'
import { HORIZONTE } from './institutions'
import { findOwnVideo } from './videos'

interface SchoolClass extends Row {
  institutionId: number
  name: string
  email: string
  seats: number | null
  open: boolean
}

/** What the pages of the kit that are models for others list and edit. */
export const classes: Resource<SchoolClass> = { attributes: ['name', 'email', 'seats', 'open'] }

// Six years by two letters make twelve classes with distinct names: year 1 with letter A gives "1º
// ano A" and "1a" in the address.
seed((world) => {
  for (const year of [1, 2, 3, 4, 5, 6])
    for (const letter of 'AB') {
      const email = `turma.${year}${letter.toLowerCase()}@escola.example`
      world.classes.add({
        institutionId: HORIZONTE,
        name: `${year}º ano ${letter}`,
        email,
        seats: 30,
        open: true,
      })
    }
})

const classesOf = (world: World, { id }: Row) => world.classes.where('institutionId', id)

function readClass({ world, institution, attributes }: MemberCall, id?: number): Partial<SchoolClass> {
  const changes = changesOf<SchoolClass>(attributes, 'name', 'email', 'seats', 'open')
  // On creation id is undefined, so all classes of the institution are compared; on a change the
  // record's own id is left out, so a class can keep its name.
  const isTaken = classesOf(world, institution).some(
    (other) => other.name === textOf(changes.name) && other.id !== id,
  )
  if (isTaken) throw new Refusal(422, { code: 'taken', attribute: 'name' })
  return changes
}

members.get('classes', ({ world, institution }) => reply('classes', classesOf(world, institution)))

members.post('classes', (call) => {
  // The defaults are spread first, so that what was sent wins over them.
  const empty = { institutionId: call.institution.id, name: '', email: '', seats: null, open: true }
  return reply('classes', call.world.classes.add({ ...empty, ...readClass(call) }))
})

members.put('classes/:id', (call) => {
  const record = call.find('classes', call.params.id)
  return reply('classes', call.world.classes.update(record, readClass(call, record.id)))
})

members.delete('classes/:id', ({ world, params, find }) => {
  world.classes.remove(find('classes', params.id))
})

/** Answers with what it has taken. */
members.post('classes/:id/relationships/videos', (call) => {
  call.find('classes', call.params.id)
  const { data } = call.body as { data: { id: number }[] }
  return reply(
    'videos',
    data.map(({ id }) => findOwnVideo(call, id)),
  )
})
