/*
 * Fills the world with people to sign in as and to list. Each of them goes through one function,
 * which adds the user first and then, with the new id, one role for each institution given. Three
 * seeds call it: one for the named accounts that show a single state each, one for those handed
 * over by the partner institution, and one for a crowd whose states follow from their position in
 * a list. The same function also serves code outside the seeds that needs a new account.
 */
import { seed, type World } from '../kit'
import { AURORA, BETA, HORIZONTE, IPE, PARCEIRO } from './institutions'
import type { RoleName, User } from './people'

const PASSWORD = 'aprender123'
const DAY = 24 * 60 * 60 * 1000

/**
 * Role by institution id. An object holds a key once, so nobody gets two roles in one institution
 * here.
 */
type Places = Partial<Record<number, RoleName>>

export function addAccount(
  world: World,
  email: string,
  name: string | null,
  places: Places,
  { blocked = false, ...fields }: Partial<User> & { blocked?: boolean } = {},
) {
  // `fields` is spread last, so whatever the caller passes wins over the defaults, even a null:
  // that is how an account ends up without password, confirmation or email. `blocked` has been
  // taken out before, since it belongs to the roles and not to the user.
  const user = world.users.add({
    name,
    email,
    password: PASSWORD,
    thumbUrl: null,
    confirmedAt: new Date(Date.now() - 90 * DAY),
    createdAt: new Date(),
    lastLogin: null,
    imported: false,
    excludedWidgets: [],
    ...fields,
  })
  // `Object.entries` turns the ids into strings, so they are made numbers again; a role with a
  // string id would never equal an institution's id in a strict comparison. Blocking applies to
  // all the places given.
  for (const [institutionId, role] of Object.entries(places)) {
    world.roles.add({ userId: user.id, institutionId: Number(institutionId), name: role!, active: !blocked })
  }
  return user
}

const portrait = (look: number) => ({ thumbUrl: `/pictures/people/${look}.svg` })

// The accounts to try the app with; `start.ts` introduces them.
seed((world) => {
  const add = (
    login: string,
    name: string | null,
    places: Places,
    fields?: Parameters<typeof addAccount>[4],
  ) => addAccount(world, `${login}@escola.example`, name, places, fields)

  add('admin', 'Helena Albuquerque', { [HORIZONTE]: 'admin' }, portrait(6))
  add('editora', 'Beatriz Sampaio', { [HORIZONTE]: 'editor' }, portrait(14))
  add('gestora', 'Vera Lúcia Monteiro', { [HORIZONTE]: 'gestor' }, portrait(32))
  add('super', 'Otávio Brandão', { [HORIZONTE]: 'super_admin' }, portrait(7))
  add('mentora', 'Cecília Nogueira', { [HORIZONTE]: 'viewer' }, portrait(12))
  add('professor', 'Rafael Tavares', { [HORIZONTE]: 'viewer' }, portrait(3))
  add(
    'rede',
    'Joana Figueiredo',
    { [HORIZONTE]: 'viewer', [AURORA]: 'admin', [BETA]: 'viewer' },
    portrait(24),
  )
  // Without a password but confirmed, unlike `convidada` below, who is neither.
  add('nova', 'Luana Prates', { [HORIZONTE]: 'viewer' }, { password: null })
  add('semnome', null, { [HORIZONTE]: 'viewer' }, { password: null })
  add('convidada', null, { [HORIZONTE]: 'viewer' }, { password: null, confirmedAt: null })
  add('bloqueada', 'Sônia Farias', { [HORIZONTE]: 'viewer' }, { blocked: true })
  add('importada', 'Inês Drummond', { [HORIZONTE]: 'viewer' }, { imported: true })
  add('diretora', 'Marta Valadares', { [AURORA]: 'admin' }, portrait(18))
  add('secretaria', 'Neide Falcão', { [IPE]: 'admin' }, portrait(28))
})

// These sign in through the system of Instituto Parceiro.
seed((world) => {
  // The login makes the address and is also stored on the user, next to `cpf` and `handOff`.
  const add = (login: string, name: string, cpf: string, handOff: User['handOff'], fields?: Partial<User>) =>
    addAccount(
      world,
      `${login}@parceiro.example`,
      name,
      { [PARCEIRO]: 'viewer' },
      { login, cpf, handOff, ...fields },
    )

  add('sincronizada', 'Márcia Teles', '52998224725', { answer: 'confirmed', question: 3 })
  add('desatualizada', 'Rosana Peixoto', '11144477735', { answer: 'outdated', question: 1 })
  add('recusada', 'Tereza Bittencourt', '39053344705', { answer: 'refused', question: 1 })
  // The null replaces the address built from the login, because `fields` comes last at each step.
  add('sememail', 'Paula Siqueira', '86288366757', { answer: 'confirmed', question: 1 }, { email: null })
})

const women = [
  'Adriana Lopes',
  'Ágata Ribeiro',
  'Aline Cardoso',
  'Ana Beatriz Vasconcelos de Oliveira',
  'Bruna Camargo',
  'Çiğdem Yılmaz',
  'Camila Rezende',
  'Débora Pacheco',
  'Elisa Marques',
  'Fernanda Aragão',
  'Gabriela Moura',
  'Iara Potiguara',
  'Jéssica Brito',
  'Larissa Coutinho',
  'Lívia Sales',
  'Maria das Graças Nascimento',
  'Maria Eduarda Cavalcanti de Albuquerque',
  'Natália Queiroz',
  'Patrícia Lacerda',
  'Renata Guimarães',
  'Simone Teixeira',
  'Talita Barros',
  'Yasmin Haddad',
  'Zilda Fonseca',
]
const men = [
  'André Luiz Pimentel',
  'Antônio Carlos Siqueira',
  'Bernardo Freitas',
  'Caio Vinícius Rocha',
  'Davi Leal',
  'Eduardo Nakamura',
  'Émerson Duarte',
  'Felipe Azevedo',
  'Gustavo Henrique Macedo',
  'Heitor Valença',
  'Igor Schneider',
  'João Pedro Assunção',
  'José Raimundo dos Santos Neto',
  'Leandro Bastos',
  'Marcos Paulo Ferraz',
  'Murilo Antunes',
  'Nilson Arruda',
  'Óscar Benevides',
  'Paulo Ricardo Xavier',
  'Raí Medeiros',
  'Sérgio Tanaka',
  'Thiago Cordeiro',
  'Ubiratan Lima',
  'Wagner Dantas',
]

/** `Ana Beatriz de Oliveira` is `ana.oliveira`. */
function loginOf(name: string): string {
  // NFD splits a letter from its accent and the pattern drops the accent. The dotless `ı` has no
  // such split, so it is replaced by hand first: `Çiğdem Yılmaz` becomes `cigdem.yilmaz`. Names
  // between the first and the last are dropped, so two people who share both would get the same
  // address.
  const words = name.replaceAll('ı', 'i').normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().split(' ')
  return `${words[0]}.${words.at(-1)}`
}

// Everybody else: enough people for lists with pages, in every state that a list shows.
seed((world) => {
  // Women get the even pictures and men the odd ones, so no two people share a picture.
  const people = [
    ...women.map((name, index) => ({ name, look: index * 2 })),
    ...men.map((name, index) => ({ name, look: index * 2 + 1 })),
  ]
  // `index` runs through both lists, from 0 to 47. The different divisors spread the states: 5,
  // 16, 27 and 38 are editors, 9, 25 and 41 are blocked, 7, 20, 33 and 46 are imported, and every
  // third person, from 0 on, keeps the default of no picture.
  people.forEach(({ name, look }, index) => {
    const places: Places = { [HORIZONTE]: index % 11 === 5 ? 'editor' : 'viewer' }
    if (index % 4 === 0) places[AURORA] = 'viewer'
    // Multiples of 12 are also multiples of 4, so these four people belong to three institutions.
    if (index % 12 === 0) places[BETA] = 'viewer'
    addAccount(world, `${loginOf(name)}@escola.example`, name, places, {
      ...(index % 3 ? portrait(look) : {}),
      blocked: index % 16 === 9,
      imported: index % 13 === 7,
    })
  })
  addAccount(world, 'turma.3b@escola.example', '3º Ano B', { [HORIZONTE]: 'viewer' })
  for (const login of ['tatiana.prado', 'vitor.hugo', 'lucia.amaral']) {
    const invited = { password: null, confirmedAt: null } as const
    addAccount(world, `${login}@escola.example`, null, { [HORIZONTE]: 'viewer' }, invited)
  }
})
