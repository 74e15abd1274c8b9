import { toCamelCase } from '../src/helpers/stringHelpers'
import type { Media } from './media'
import { Refusal } from './refusal'
import type { Learner } from './resources/courseLearning'
import type { Institution } from './resources/institutions'
import type { User } from './resources/people'
import type { Row, RowOf, Table, TableName, World } from './tables'

/** Who asks, and in which institution: what is worked out may depend on it. */
export interface Context {
  world: World
  media: Media
  user?: Readonly<User>
  institution?: Readonly<Institution>
  /** Whose way through a course is told, where that isn't the user's own. */
  learner?: Learner
  /** Where the user mentors, if a course is told from there. */
  cycle?: Row
  /** A questionnaire is told to somebody who has yet to take it. */
  isAhead?: boolean
}

export type Read<R, Value> = (row: Readonly<R>, context: Context) => Value

/**
 * `by` names the column with the other row's id: one of this table for `one`, of the other table for `many`.
 * `of` works the rows out; `undefined` says nothing of the relation.
 */
type Relation<R extends Row> =
  | { one: TableName; by: keyof R }
  | { one: TableName; of: Read<R, Row | null | undefined> }
  | { [Name in TableName]: { many: Name; by: keyof RowOf<Name> } }[TableName]
  | { many: TableName; of: Read<R, readonly Row[] | undefined> }

/**
 * What the server tells of a table's rows, and what lists can be filtered and sorted by.
 * Answers write all names in snake case.
 *
 *     export const courses: Resource<Course> = {
 *       attributes: ['name', 'published'],
 *       computed: { modCount: ({ id }, { world }) => world.courseMods.where('courseId', id).length },
 *       relations: { author: { one: 'users', by: 'authorId' }, courseMods: { many: 'courseMods', by: 'courseId' } },
 *     }
 */
export interface Resource<R extends Row> {
  /** The name of the table, unless said otherwise. */
  type?: string | Read<R, string>
  /** Where it belongs, if no column `institutionId` says so. */
  institutionIds?: Read<R, readonly number[]>
  /** The id under which it is told, where that isn't the row's own. */
  wireId?: Read<R, number>
  /** The columns that are told as they are. */
  attributes: readonly (keyof R & string)[]
  computed?: Record<string, Read<R, unknown>>
  relations?: Record<string, Relation<R>>
  meta?: Record<string, Read<R, unknown>>
  /** Never told, but lists can be filtered and sorted by it. */
  hidden?: Record<string, Read<R, unknown>>
}

/** A table whose rows are known only at run time. */
export const tableOf = ({ world }: Context, name: TableName) => world[name] as unknown as Table<Row>

/** The row with an id that was sent. What belongs to other institutions isn't there: the request ends with 404. */
export function findHere<Name extends TableName>(
  context: Context & { institution: Row },
  name: Name,
  id: unknown,
): Readonly<RowOf<Name>> {
  const table = tableOf(context, name)
  const row = table.find(Number(id)) as Readonly<RowOf<Name> & { institutionId?: number }> | undefined
  const places = row && (table.resource.institutionIds?.(row, context) ?? [row.institutionId])
  if (!places?.includes(context.institution.id)) throw new Refusal(404)
  return row!
}

export const relatedTable = (relation: Relation<Row>) => ('one' in relation ? relation.one : relation.many)

export function relatedRows(relation: Relation<Row>, row: Row, context: Context): readonly Row[] | undefined {
  if ('of' in relation) {
    const related = relation.of(row, context)
    return related === null ? [] : related && [related].flat()
  }
  const table = tableOf(context, relatedTable(relation))
  if ('many' in relation) return table.where(relation.by as keyof Row, row.id)
  return [table.find(row[relation.by]) ?? []].flat()
}

export function findRelation({ name, resource }: Table<Row>, key: string): Relation<Row> {
  const relation = resource.relations?.[toCamelCase(key)]
  if (!relation) throw new Refusal(400, { detail: `"${name}" não tem a relação "${key}".` })
  return relation
}

/** The parts of `a, b.c,`. */
export function splitList(text: string | null): string[] {
  return (text ?? '')
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean)
}
