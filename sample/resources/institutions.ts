import {
  administrators,
  anyone,
  changesOf,
  members,
  Refusal,
  reply,
  seed,
  textOf,
  type Resource,
  type Row,
  type World,
} from '../kit'

export interface Institution extends Row {
  name: string
  subdomain: string
  subdomainAlias: string
  kind: 'client' | 'test'
  iconUrl: string | null
  logoUrl: string | null
  settings: { cycle: boolean; course: boolean; channel: boolean }
  /** What a cycle can be made of. */
  stages: string[]
  /** They may be open to whoever has their link. */
  publicCyclePermited: boolean
  customFeatures: {
    product: string
    title: string
    colorPrimary: string
    hasSupport: boolean
    hasPasswordRecovery: boolean
    customLogin?: ('login' | 'email' | 'cpf')[]
  }
  active: boolean
  address: string
  admEmail: string
  city: string
  phone: string
  state: string
  /** Its own system settles who may sign in. */
  handsOff?: boolean
}

export const HORIZONTE = 1
export const AURORA = 2
export const BETA = 3
export const PARCEIRO = 4
export const MORVISH = 5
export const IPE = 6

/** What the sign-in page of an institution may know before anyone has signed in. */
const publicAttributes = [
  'name',
  'subdomain',
  'subdomainAlias',
  'iconUrl',
  'logoUrl',
  'settings',
  'customFeatures',
] as const

export const institutions: Resource<Institution> = {
  attributes: [
    ...publicAttributes,
    'stages',
    'publicCyclePermited',
    'active',
    'address',
    'admEmail',
    'city',
    'phone',
    'state',
  ],
  hidden: { kind: ({ kind }) => kind },
}

function findByAlias(world: World, alias: string) {
  return world.institutions.all.find(
    ({ subdomain, subdomainAlias }) => alias && [subdomain, subdomainAlias].includes(alias),
  )
}

anyone.get('institutions/institution_by_subdomain', ({ world, query }) => {
  const institution = findByAlias(world, query.get('value') ?? '')
  if (!institution) throw new Refusal(404)
  return reply('institutions', institution, { only: publicAttributes })
})

members.get('', ({ institution }) => reply('institutions', institution))

administrators.put(
  '',
  ({ world, institution, attributes, body }) => {
    // The settings form sends the whole record back. The alias changes by a request of its own, of another type.
    const isAlias = (body as { data?: { type?: string } }).data?.type === 'institution'
    const changes = isAlias
      ? { subdomainAlias: readAlias(world, institution, attributes.subdomainAlias) }
      : changesOf<Institution>(
          attributes,
          'name',
          'address',
          'admEmail',
          'city',
          'phone',
          'state',
          'iconUrl',
          'logoUrl',
        )
    return reply('institutions', world.institutions.update(institution, changes))
  },
  { takesRecords: true },
)

function readAlias(world: World, { id }: Row, value: unknown): string {
  const alias = textOf(value)
  if (!/^[a-z0-9][a-z0-9-]*$/.test(alias))
    throw new Refusal(422, { code: 'invalid', attribute: 'subdomain_alias' })
  const owner = findByAlias(world, alias)
  if (owner && owner.id !== id) throw new Refusal(422, { code: 'taken', attribute: 'subdomain_alias' })
  return alias
}

const morvish = { product: 'morvish', colorPrimary: '#2B8FBA', hasSupport: true, hasPasswordRecovery: true }
const stages = [
  'Leveling',
  'CourseStage',
  'Evidence',
  'SelfReflection',
  'Feedback',
  'FinalEvaluation',
  'FinalProject',
]
const everyArea = { cycle: true, course: true, channel: true }

type Described = Partial<Institution> & Pick<Institution, 'address' | 'city' | 'state' | 'phone'>

export function addInstitution(world: World, id: number, name: string, alias: string, fields: Described) {
  return world.institutions.add({
    id,
    name,
    subdomain: alias,
    subdomainAlias: alias,
    kind: 'client',
    iconUrl: `/pictures/${alias}-icon.svg`,
    logoUrl: `/pictures/${alias}-logo.svg`,
    settings: everyArea,
    stages,
    publicCyclePermited: true,
    customFeatures: { ...morvish, title: name },
    active: true,
    admEmail: `contato@${alias}.example`,
    ...fields,
  })
}

seed((world) => {
  const add = (id: number, name: string, alias: string, fields: Described) =>
    addInstitution(world, id, name, alias, fields)

  add(HORIZONTE, 'Escola Horizonte', 'horizonte', {
    address: 'Rua das Palmeiras, 480',
    city: 'Recife',
    state: 'PE',
    phone: '(81) 3333-4480',
  })
  add(AURORA, 'Colégio Aurora', 'aurora', {
    settings: { cycle: true, course: false, channel: false },
    stages: stages.filter((stage) => stage !== 'Leveling'),
    publicCyclePermited: false,
    customFeatures: { ...morvish, product: 'aurora', title: 'Colégio Aurora', colorPrimary: '#A23B72' },
    address: 'Avenida Sete de Setembro, 1210',
    city: 'Curitiba',
    state: 'PR',
    phone: '(41) 3333-1210',
  })
  add(BETA, 'Instituto Beta', 'beta', {
    kind: 'test',
    settings: { cycle: false, course: false, channel: false },
    iconUrl: null,
    address: 'Travessa do Comércio, 15',
    city: 'Belém',
    state: 'PA',
    phone: '(91) 3333-0015',
  })
  add(PARCEIRO, 'Instituto Parceiro', 'parceiro', {
    settings: { cycle: true, course: true, channel: false },
    customFeatures: {
      ...morvish,
      title: 'Instituto Parceiro',
      hasPasswordRecovery: false,
      customLogin: ['login', 'email', 'cpf'],
    },
    handsOff: true,
    address: 'Rua da Bahia, 902',
    city: 'Belo Horizonte',
    state: 'MG',
    phone: '(31) 3333-0902',
  })
  add(IPE, 'Escola Ipê', 'ipe', {
    customFeatures: { ...morvish, product: '', title: 'Escola Ipê' },
    iconUrl: null,
    logoUrl: null,
    address: 'Rua dos Ipês, 21',
    city: 'Goiânia',
    state: 'GO',
    phone: '(62) 3333-0021',
  })
  add(MORVISH, 'Morvish', 'morvish', {
    kind: 'test',
    address: 'Rua Augusta, 77',
    city: 'São Paulo',
    state: 'SP',
    phone: '(11) 3333-0077',
  })
})
