/*
 * Lets people sign up by themselves in one institution, confirm their address with a six-digit
 * code, and fetch the sign-up form with the cities and schools it offers. join creates an
 * unconfirmed account, has sendCode store and mail a code, and answers with a session; the
 * signed-in user then sends the code back. A user's record in world.codes stands for a
 * confirmation that is still due: resending needs it, and confirming removes it. The seeds add two
 * unconfirmed users, the places and a partner's form.
 */
import { randomInt } from 'node:crypto'
import { anyone, Refusal, reply, seed, signedIn, textOf, type Resource, type Row, type World } from '../kit'
import type { Services } from '../router'
import { addAccount } from './accounts'
import { addInstitution } from './institutions'
import { offerRole } from './invitations'
import { readEmail, readName, readPassword, sessionReply } from './signIn'

/** The open community, which teachers join by themselves: what `DALQUIN_INSTITUTION_ID` is by default. */
const DALQUIN = 69

/** What confirms the address of somebody who signed up; without one it is confirmed. */
interface Code extends Row {
  userId: number
  code: string
  status: 'pending' | 'expired'
  /** How often something else was typed. */
  misses?: number
}

/** Then a code serves no more: whoever guesses on would get the roles that are offered to the address. */
const MISSES = 10

interface Form extends Row {
  institutionId: number
  partner: string
  logoUrl: string
}

interface FormField extends Row {
  formId: number
  /**
   * Gives the place in the form; the records themselves are stored in another order.
   */
  position: number
  modelAttribute: string
  label: string
  hint: string
  kind: 'text' | 'email' | 'tel' | 'password' | 'radio' | 'select'
  options?: { label: string; value: string }[]
  /**
   * Describes a field whose choices are fetched from a path instead of listed in options. Each
   * filter names another field of the form, as the city does with the state.
   */
  searcheable?: Record<'path' | 'modelType' | 'filterName' | 'label' | 'value', string> & {
    filters?: Record<'modelAttribute' | 'filter' | 'operator', string>[]
  }
  /**
   * Names another field and the values of it that matter: "subject" refers to "teaches" with the
   * value "no".
   */
  hidden?: { modelAttribute: string; values: string[] }
}

interface City extends Row {
  name: string
  state: string
}

interface School extends Row {
  name: string
  inepCode: string
  cityId: number
}

export const codes: Resource<Code> = { attributes: [] }
export const forms: Resource<Form> = {
  attributes: ['logoUrl'],
  relations: { formFields: { many: 'formFields', by: 'formId' } },
}
export const formFields: Resource<FormField> = {
  attributes: ['position', 'modelAttribute', 'label', 'hint', 'kind', 'options', 'searcheable', 'hidden'],
}
export const cities: Resource<City> = { attributes: ['name', 'state'] }
export const schools: Resource<School> = { attributes: ['name', 'inepCode', 'cityId'] }

/** The first one begins with 0, as one in ten does. */
function sendCode({ world, sendMail, pageAddress }: Services & { world: World }, userId: number) {
  // With 5 digits the number stays below 100000, so padding to six places always puts a 0 in
  // front: 4821 becomes "004821". This tests that a code survives as text. The check looks at the
  // codes held now, so it applies again whenever no record holds one.
  const digits = world.codes.all.some(({ code }) => code) ? 6 : 5
  const code = String(randomInt(10 ** digits)).padStart(6, '0')
  // Each user keeps a single record. A new code replaces the former one and sets the misses back
  // to 0, while the status stays as it was.
  const [former] = world.codes.where('userId', userId)
  if (former) world.codes.update(former, { code, misses: 0 })
  else world.codes.add({ userId, code, status: 'pending' })
  sendMail({
    to: world.users.get(userId).email!,
    subject: `${code} é o seu código de verificação`,
    link: pageAddress('dalquin', '/'),
  })
}

/** A new person of the community. Who has an account elsewhere keeps that, and signs in with it. */
function join(call: Services & { world: World; attributes: Record<string, unknown> }) {
  // There are three cases: an unknown address gets an account, a known one without a role here
  // gets an offer, and a known member goes on to readEmail just as a new address does.
  const { world, attributes } = call
  // Name and password are read before the address is looked up, so they are read in all of these
  // cases and before anything is written.
  const name = readName(attributes.name)
  const password = readPassword(attributes)
  // The address is put in lower case before the comparison, so capitals in what was typed make no
  // difference.
  const [known] = world.users.where('email', textOf(attributes.email).toLowerCase())
  const isMember =
    known && world.roles.where('userId', known.id).some((role) => role.institutionId === DALQUIN)
  if (known && !isMember) {
    // No session is returned and the password that was sent isn't used: the person has to sign in
    // with the existing account to take up the role.
    offerRole({ ...call, institution: world.institutions.get(DALQUIN) }, known, 'viewer')
    return {}
  }
  const email = readEmail(world, attributes.email)
  // The null in confirmedAt marks the address as unconfirmed until the code comes back.
  const user = addAccount(world, email, name, { [DALQUIN]: 'viewer' }, { password, confirmedAt: null })
  // Must follow addAccount, since sendCode reads the address from the stored user.
  sendCode(call, user.id)
  return sessionReply(world, user, { status: 201 })
}

anyone.post('institutions/:institution/self_signed_users', (call) => {
  // The parameter is text, hence the conversion; something that isn't a number becomes NaN and is
  // refused too.
  if (Number(call.params.institution) !== DALQUIN) throw new Refusal(404)
  return join(call)
})

anyone.get('institutions/:institution/forms', ({ world, params, query }) => {
  // A partner may have forms in several institutions, so both the partner and the institution have
  // to match.
  const form = world.forms
    .where('partner', query.get('partner') ?? '')
    .find(({ institutionId }) => institutionId === Number(params.institution))
  if (!form) throw new Refusal(404)
  return reply('forms', form, { include: ['form_fields'] })
})

anyone.post('institutions/:institution/forms/:form/users', (call) => {
  // Looked up just to tie the form to the institution in the path; the record isn't used, and join
  // works with DALQUIN whatever the form.
  call.world.forms.get(call.params.form, { institutionId: Number(call.params.institution) })
  return join(call)
})

anyone.get('public/cities', ({ world }) => reply('cities', world.cities.all))
anyone.get('public/schools', ({ world }) => reply('schools', world.schools.all))

signedIn.post('auth/numeric_user_confirm', ({ world, user, attributes }) => {
  const [known] = world.codes.where('userId', user.id)
  // The comparison is strict and the code is text, so a number never matches, and leading zeros
  // count.
  if (!known?.code || known.code !== attributes.confirmationToken) {
    // The miss is stored before the refusal is thrown. Nine misses leave the code in force; the
    // tenth makes 10 < 10 false and withdraws it. The record itself stays, so that a new code can
    // still be requested.
    const misses = (known?.misses ?? 0) + 1
    if (known) world.codes.update(known, misses < MISSES ? { misses } : { code: '' })
    throw new Refusal(422, { code: 'invalid', attribute: 'confirmation_token' })
  }
  // Removing the record makes the code good for one use, and a later request to resend is refused.
  world.codes.remove(known)
  world.users.update(user, { confirmedAt: new Date() })
})

signedIn.get('auth/resend_numeric_user_confirm', (call) => {
  // Without a record there is nothing left to confirm.
  if (!call.world.codes.where('userId', call.user.id).length) throw new Refusal(422)
  sendCode(call, call.user.id)
})

seed((world) => {
  addInstitution(world, DALQUIN, 'Dalquin', 'dalquin', {
    kind: 'test',
    customFeatures: {
      product: 'dalquin',
      title: 'Dalquin',
      colorPrimary: '#3408A9',
      hasSupport: true,
      hasPasswordRecovery: true,
    },
    address: 'Rua do Sol, 69',
    city: 'Olinda',
    state: 'PE',
    phone: '(81) 3333-0069',
  })
  // Two accounts that haven't confirmed their address, one for each status.
  for (const [login, name, status] of [
    ['pendente', 'Lúcia Andrade', 'pending'],
    ['expirada', 'Marta Quintela', 'expired'],
  ] as const) {
    const place = { [DALQUIN]: 'viewer' } as const
    const user = addAccount(world, `${login}@escola.example`, name, place, { confirmedAt: null })
    world.codes.add({ userId: user.id, code: '', status })
  }
})

/**
 * Maps each state to its cities, and each city to its schools.
 */
const places: Record<string, Record<string, string[]>> = {
  PE: {
    Recife: ['Escola Capibaribe', 'Escola Professora Nair Lins', 'Colégio Boa Vista'],
    'Rio Formoso': ['Escola Engenho Novo'],
    Olinda: ['Escola Alto da Sé', 'Colégio Maria Farinha'],
  },
  RJ: {
    'Rio de Janeiro': ['Escola Largo do Machado', 'Colégio Guaratiba', 'Escola Ilha do Governador'],
    'Rio Bonito': ['Escola Serra do Sambê'],
    Niterói: ['Escola Pedra de Itapuca'],
  },
  SP: {
    'Rio Claro': ['Escola Horto Florestal', 'Colégio Cidade Azul'],
    'São Paulo': ['Escola Vila Madalena', 'Escola Jardim Ângela', 'Colégio Paraisópolis'],
  },
}

/** The form of a partner, with every kind of field. */
seed((world) => {
  for (const [state, cities] of Object.entries(places)) {
    for (const [city, schools] of Object.entries(cities)) {
      const { id: cityId } = world.cities.add({ name: city, state })
      for (const name of schools) {
        // The school is added first because its code is derived from the id it receives: id 1
        // gives 26000137, id 2 gives 26000274. Distinct ids therefore give distinct codes.
        const { id } = world.schools.add({ name, cityId, inepCode: '' })
        world.schools.update({ id }, { inepCode: String(26000000 + id * 137) })
      }
    }
  }

  const logoUrl = '/pictures/rede-saber-logo.svg'
  const form = world.forms.add({ institutionId: DALQUIN, partner: 'rede-saber', logoUrl })
  // Listed in the order of the form; position and formId are filled in below, where the ten fields
  // get positions 0 to 9 and are stored from 9 down to 0. Whoever shows them has to sort by
  // position.
  const fields: Omit<FormField, 'id' | 'formId' | 'position'>[] = [
    { modelAttribute: 'name', kind: 'text', label: 'Nome completo', hint: 'Como está no seu documento' },
    { modelAttribute: 'email', kind: 'email', label: 'E-mail', hint: 'Enviaremos um código para ele' },
    { modelAttribute: 'phone', kind: 'tel', label: 'Celular', hint: 'Com DDD' },
    {
      modelAttribute: 'state',
      kind: 'select',
      label: 'Estado',
      hint: 'Onde fica sua escola',
      options: [
        { label: 'Pernambuco', value: 'PE' },
        { label: 'Rio de Janeiro', value: 'RJ' },
        { label: 'São Paulo', value: 'SP' },
      ],
    },
    {
      modelAttribute: 'city',
      kind: 'select',
      label: 'Município',
      hint: 'Digite as primeiras letras',
      searcheable: {
        path: 'public/cities',
        modelType: 'cities',
        filterName: 'name',
        label: 'name',
        value: 'name',
        filters: [{ modelAttribute: 'state', filter: 'state', operator: 'eq' }],
      },
    },
    {
      modelAttribute: 'school_code',
      kind: 'select',
      label: 'Escola',
      hint: 'Digite parte do nome',
      searcheable: {
        path: 'public/schools',
        modelType: 'schools',
        filterName: 'name',
        label: 'name',
        value: 'inep_code',
        filters: [{ modelAttribute: 'city', filter: 'city_id', operator: 'eq' }],
      },
    },
    {
      modelAttribute: 'teaches',
      kind: 'radio',
      label: 'Você está em sala de aula?',
      hint: 'Neste ano letivo',
      options: [
        { label: 'Sim', value: 'yes' },
        { label: 'Não', value: 'no' },
      ],
    },
    {
      modelAttribute: 'subject',
      kind: 'text',
      label: 'Componente curricular em que você dá a maior parte das suas aulas neste ano',
      hint: 'Por exemplo, Matemática',
      hidden: { modelAttribute: 'teaches', values: ['no'] },
    },
    { modelAttribute: 'password', kind: 'password', label: 'Senha', hint: 'No mínimo 6 caracteres' },
    {
      modelAttribute: 'password_confirmation',
      kind: 'password',
      label: 'Confirme sua senha',
      hint: 'Digite a senha novamente',
    },
  ]
  // The order of the records is not that of the form.
  fields
    .map((field, position) => ({ ...field, position, formId: form.id }))
    .reverse()
    .forEach((field) => world.formFields.add(field))
})
