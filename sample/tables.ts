import type { Documents } from './documents'
import type { Files } from './files'
import type { Resource } from './resource'
import { Refusal } from './refusal'
import type * as resources from './resources'

export interface Row {
  readonly id: number
}

type Resources = typeof resources
export type TableName = keyof Resources
export type RowOf<Name extends TableName> = Resources[Name] extends Resource<infer R> ? R : never

/** The tables of one running sample institution, by the names under which `resources/index.ts` lists them. */
export type World = { readonly [Name in TableName]: Table<RowOf<Name>> }

/** Rows change through their table alone, so that every look-up stays right. */
export class Table<R extends Row> {
  private readonly rows = new Map<number, R>()
  private readonly indexes = new Map<keyof R, Map<unknown, Set<R>>>()
  private lastId = 0

  constructor(
    readonly name: string,
    readonly resource: Resource<R>,
  ) {}

  get all(): Readonly<R>[] {
    return [...this.rows.values()]
  }

  find(id: number | null | undefined): Readonly<R> | undefined {
    return this.rows.get(id ?? NaN)
  }

  /**
   * The row with this id and these values: `courseMods.get(params.mod, { courseId: course.id })`.
   * Without one the request ends with 404. An id that was sent is a text, and never enough by itself.
   */
  get(id: number, expected?: Partial<R>): Readonly<R>
  get(id: number | string, expected: Partial<R>): Readonly<R>
  get(id: number | string, expected: Partial<R> = {}): Readonly<R> {
    const row = this.find(Number(id))
    const fits = row && Object.entries(expected).every(([key, value]) => row[key as keyof R] === value)
    if (!fits) throw new Refusal(404)
    return row
  }

  /** Costs time in proportion to the rows found, however long the table is. */
  where<Key extends keyof R>(key: Key, value: R[Key]): Readonly<R>[] {
    let index = this.indexes.get(key)
    if (!index) {
      index = new Map()
      this.indexes.set(key, index)
      for (const row of this.rows.values()) enter(index, row[key], row)
    }
    return [...(index.get(value) ?? [])]
  }

  add(fields: Omit<R, 'id'> & { id?: number }): Readonly<R> {
    const id = fields.id ?? this.lastId + 1
    if (this.rows.has(id)) throw new Error(`"${this.name}" has a row ${id} already.`)
    const row = { ...fields, id } as unknown as R
    this.lastId = Math.max(this.lastId, id)
    this.rows.set(id, row)
    for (const [key, index] of this.indexes) enter(index, row[key], row)
    return row
  }

  update({ id }: Row, changes: Partial<Omit<R, 'id'>>): Readonly<R> {
    const row = this.rows.get(id)
    if (!row) throw new Refusal(404)
    const before = { ...row }
    Object.assign(row, changes)
    for (const [key, index] of this.indexes) {
      if (before[key] === row[key]) continue
      index.get(before[key])?.delete(row)
      enter(index, row[key], row)
    }
    return row
  }

  remove({ id }: Row) {
    const row = this.rows.get(id)
    if (!row) return
    this.rows.delete(id)
    for (const [key, index] of this.indexes) index.get(row[key])?.delete(row)
  }
}

function enter<R>(index: Map<unknown, Set<R>>, value: unknown, row: R) {
  const rows = index.get(value)
  if (rows) rows.add(row)
  else index.set(value, new Set([row]))
}

type Seed = (world: World, documents: Documents, files: Files) => void
const seeds: Seed[] = []

/** What every new world holds. Seeds run in the order of `resources/index.ts`. */
export function seed(fill: Seed) {
  seeds.push(fill)
}

export function createWorld(all: Resources, documents: Documents, files: Files): World {
  const tables = Object.entries(all).map(([name, resource]) => [
    name,
    new Table(name, resource as unknown as Resource<Row>),
  ])
  const world = Object.fromEntries(tables) as World
  seeds.forEach((fill) => fill(world, documents, files))
  return world
}
