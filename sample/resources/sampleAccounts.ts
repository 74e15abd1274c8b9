/*
 * Seeds sample accounts that cover the different roles and states of a user. A local `add` stores
 * a user with common defaults and then one role per place, while the last accounts also take
 * fields from `partner`.
 */
import { seed } from '../tables'
import { AURORA, BETA, HORIZONTE, PARCEIRO } from './institutions'
import type { RoleName, User } from './people'

export const PASSWORD = 'aprender123'

/**
 * The labels only document the order: institution first, then role.
 */
type Place = [institution: number, role: RoleName]

seed((world) => {
  function add(login: string, name: string | null, places: Place[], fields: Partial<User> = {}) {
    // `fields` is spread last, so an account names only what differs from the defaults.
    const { id } = world.users.add({
      name,
      email: `${login}@escola.example`,
      password: PASSWORD,
      thumbUrl: null,
      status: 'active',
      confirmedAt: new Date(),
      imported: false,
      excludedWidgets: [],
      ...fields,
    })
    // Runs after the user is stored, since each role needs the user's id.
    for (const [institutionId, role] of places) {
      world.roles.add({ userId: id, institutionId, name: role, active: true })
    }
    return id
  }
  // Its `email` replaces the address that `add` would build from the login.
  const partner = (login: string, cpf: string, handOff: User['handOff']): Partial<User> => ({
    login,
    cpf,
    handOff,
    email: `${login}@parceiro.example`,
  })

  add('admin', 'Helena Albuquerque', [[HORIZONTE, 'admin']])
  add('editora', 'Beatriz Sampaio', [[HORIZONTE, 'editor']])
  add('gestora', 'Vera Lúcia Monteiro', [[HORIZONTE, 'gestor']])
  add('super', 'Otávio Brandão', [[HORIZONTE, 'super_admin']])
  add('mentora', 'Cecília Nogueira', [[HORIZONTE, 'viewer']])
  add('professor', 'Rafael Tavares', [[HORIZONTE, 'viewer']])
  // One user with three roles, one in each of three institutions.
  add('rede', 'Joana Figueiredo', [
    [HORIZONTE, 'viewer'],
    [AURORA, 'admin'],
    [BETA, 'viewer'],
  ])
  add('nova', 'Luana Prates', [[HORIZONTE, 'viewer']], { password: null })
  add('semnome', null, [[HORIZONTE, 'viewer']], { password: null })
  add('convidada', null, [[HORIZONTE, 'viewer']], { password: null, status: 'pending', confirmedAt: null })
  add('bloqueada', 'Sônia Farias', [[HORIZONTE, 'viewer']], { status: 'blocked' })
  add('importada', 'Inês Drummond', [[HORIZONTE, 'viewer']], { imported: true })

  add('sincronizada', 'Márcia Teles', [[PARCEIRO, 'viewer']], {
    ...partner('sincronizada', '52998224725', { answer: 'confirmed', question: 3 }),
  })
  add('desatualizada', 'Rosana Peixoto', [[PARCEIRO, 'viewer']], {
    ...partner('desatualizada', '11144477735', { answer: 'outdated', question: 1 }),
  })
  add('recusada', 'Tereza Bittencourt', [[PARCEIRO, 'viewer']], {
    ...partner('recusada', '39053344705', { answer: 'refused', question: 1 }),
  })
  // `email: null` has to follow the spread, or the address from `partner` would win.
  add('sememail', 'Paulo Siqueira', [[PARCEIRO, 'viewer']], {
    ...partner('sememail', '86288366757', { answer: 'confirmed', question: 1 }),
    email: null,
  })
})
