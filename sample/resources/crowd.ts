import { members, reply, type Resource, type Row } from '../kit'

interface Person extends Row {
  name: string
  thumbUrl: string | null
  color: string
}

/** More people than any institution here has: the kit page shows by them how long lists do. */
export const crowd: Resource<Person> = { attributes: ['name', 'thumbUrl', 'color'] }

const firstNames =
  'Adélia Ágata Alberto Bárbara Benício Caetano Célia Dalva Dirceu Edna Élio Érica Fábio Flávia Geraldo Glória Hélio Hilda Ícaro Irene Jacira Jonas Karina Kleber Laura Lauro Magali Mauro Nádia Noel Odete Olavo Palmira Plínio Quitéria Regina Rubens Sandra Saulo Tânia Tomás Úrsula Valéria Vicente Wanda William Xênia Yara Zélia Zeca'.split(
    ' ',
  )
const lastNames = 'Alencar Bezerra Castro Dias Esteves Furtado Gomes Holanda Ibiapina Jardim'.split(' ')
const colors = ['#5CA9CA', '#AA94DC', '#D785BF', '#D29074', '#47B62A']

const people = firstNames.flatMap((first, row) =>
  lastNames.flatMap((middle, column) =>
    lastNames.map((last, index): Person => {
      const id = row * 100 + column * 10 + index + 1
      const thumbUrl = id % 3 ? `/pictures/people/${id % 60}.svg` : null
      return { id, name: `${first} ${middle} ${last}`, thumbUrl, color: colors[id % colors.length] }
    }),
  ),
)

members.get('crowd', ({ query }) => {
  // All at once, whatever page is asked for.
  if (query.has('whole')) for (const key of ['page[size]', 'page[number]']) query.delete(key)
  return reply('crowd', people)
})
