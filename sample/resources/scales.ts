/*
 * Lets moderators list, create, change and delete the development scales of an institution, and
 * seeds one institution with five of them. Creating and changing both pass the request through
 * readScale, which builds a complete scale or throws a 422. Changing and deleting start at
 * findUnused, so a scale that a rubric refers to is refused before anything is written. The seed
 * writes to world.scales without readScale, so its entries have to be well formed as they stand.
 */
import type { MemberCall } from '../access'
import { moderators, Refusal, reply, seed, textOf, type Resource, type Row } from '../kit'
import { HORIZONTE } from './institutions'

interface Scale extends Row {
  institutionId: number
  name: string
  description: string
  inverted: boolean
  levels: { name: string; value: number }[]
}

/** Development scales: the levels on which observation forms rate. */
export const scales: Resource<Scale> = {
  attributes: ['name', 'description', 'inverted', 'levels'],
  relations: { rubrics: { many: 'rubrics', by: 'scaleId' } },
}

moderators.get('scales', ({ world, institution }) =>
  reply('scales', world.scales.where('institutionId', institution.id)),
)

moderators.post('scales', ({ world, institution, attributes }) =>
  reply('scales', world.scales.add({ institutionId: institution.id, ...readScale(attributes) })),
)

// The stored scale fills in what the request leaves out: sending only a name keeps the levels,
// while an empty list of levels is refused. readScale picks four fields, so an id or institutionId
// in the request never reaches the update.
moderators.put('scales/:id', (call) => {
  const scale = findUnused(call)
  return reply('scales', call.world.scales.update(scale, readScale({ ...scale, ...call.attributes })))
})

moderators.delete('scales/:id', (call) => {
  call.world.scales.remove(findUnused(call))
})

/** What forms rate with can't change under them. */
function findUnused({ world, params, find }: MemberCall) {
  const scale = find('scales', params.id)
  if (world.rubrics.where('scaleId', scale.id).length) throw new Refusal(422, { code: 'in_use' })
  return scale
}

function readScale({ name, description, inverted, levels }: Record<string, unknown>) {
  const scale = {
    name: textOf(name),
    description: textOf(description),
    inverted: inverted === true,
    levels: (Array.isArray(levels) ? levels : []).map(({ name, value }) => ({
      name: textOf(name),
      value: Number(value),
    })),
  }
  if (!scale.name) throw new Refusal(422, { code: 'blank', attribute: 'name' })
  // Levels that are missing or aren't an array have become an empty list above, and end in the
  // same refusal as a level without a name.
  if (!scale.levels.length || scale.levels.some(({ name }) => !name))
    throw new Refusal(422, { code: 'blank', attribute: 'levels' })
  return scale
}

const NOT_APPLICABLE = { name: 'Não aplicável', value: -1 }

interface Described {
  inverted?: boolean
  notApplicable?: boolean
}

seed((world) => {
  function add(name: string, description: string, names: string[], more: Described = {}) {
    // The order of the names sets the values: 'Iniciante' gets 1 and 'Referência' 4.
    // NOT_APPLICABLE goes in front with -1 and shifts none of them.
    const levels = names.map((name, index) => ({ name, value: index + 1 }))
    world.scales.add({
      institutionId: HORIZONTE,
      name,
      description,
      inverted: more.inverted ?? false,
      levels: more.notApplicable ? [NOT_APPLICABLE, ...levels] : levels,
    })
  }

  add('Prática em sala de aula', 'Do primeiro contato com a prática até o domínio que inspira os colegas.', [
    'Iniciante',
    'Em desenvolvimento',
    'Proficiente',
    'Referência',
  ])
  add(
    'Frequência',
    'Com que frequência a atitude aparece durante a observação.',
    ['Nunca', 'Às vezes', 'Quase sempre', 'Sempre'],
    { inverted: true, notApplicable: true },
  )
  add('Concordância', 'Para formulários respondidos em conversa, depois da aula.', [
    'Discordo',
    'Concordo em parte',
    'Concordo',
  ])
  add(
    'Autonomia das crianças',
    'Quanto a turma conduz a atividade sem depender da professora.',
    ['Conduz sozinha', 'Precisa de incentivo', 'Precisa de ajuda constante'],
    { inverted: true },
  )
  // The form in sharedTeaching.ts refers to this scale by its whole name, so the two texts must
  // stay equal.
  add(
    'Uso de tecnologias digitais no planejamento, na condução e na avaliação das aulas dos anos finais',
    'Adaptada do referencial da rede. Considera o planejamento com recursos digitais, o uso que a turma faz deles ' +
      'durante a aula, os cuidados com a privacidade dos estudantes e o registro do que foi aprendido, em todas as ' +
      'disciplinas e em qualquer espaço da escola.',
    ['Exposição', 'Exploração', 'Adaptação', 'Integração', 'Inovação'],
    { notApplicable: true },
  )
})
