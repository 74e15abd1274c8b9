import { changesOf, members, reply, seed, textOf, type Resource, type Row } from '../kit'

interface SchoolClass extends Row {
  name: string
}

/** What the page of the kit that is a model for others lists and edits. */
export const classes: Resource<SchoolClass> = { attributes: ['name'] }

seed((world) => {
  for (const year of [1, 2, 3, 4, 5, 6])
    for (const letter of 'AB') world.classes.add({ name: `${year}º ano ${letter}` })
})

members.get('classes', ({ world }) => reply('classes', world.classes.all))

members.post('classes', ({ world, attributes }) =>
  reply('classes', world.classes.add({ name: textOf(attributes.name) })),
)

members.put('classes/:id', ({ world, params, attributes }) =>
  reply('classes', world.classes.update(world.classes.get(params.id), changesOf(attributes, 'name'))),
)

members.delete('classes/:id', ({ world, params }) => {
  world.classes.remove(world.classes.get(params.id))
})
