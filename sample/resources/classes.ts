import { changesOf, members, reply, seed, textOf, type Resource, type Row } from '../kit'

interface SchoolClass extends Row {
  name: string
}

/** What the page of the kit that is a model for others lists and edits. */
export const classes: Resource<SchoolClass> = { attributes: ['name'] }

seed((world) => {
  for (const name of ['1º ano A', '2º ano B', '5º ano, turma da tarde']) world.classes.add({ name })
})

members.get('classes', ({ world }) => reply('classes', world.classes.all))

members.post('classes', ({ world, attributes }) =>
  reply('classes', world.classes.add({ name: textOf(attributes.name) })),
)

members.put('classes/:id', ({ world, params, attributes }) =>
  reply('classes', world.classes.update(world.classes.get(params.id), changesOf(attributes, 'name'))),
)
