import { describe, expect, test } from 'vitest'
import type { ApiResource } from './http'
import { readResource, type ResourceRecord } from './jsonApi'

const to = (type: string, ...ids: string[]) => ids.map((id) => ({ type, id }))
const read = (data: ApiResource | ApiResource[] | null, included: ApiResource[] = [], type = 'courses') =>
  readResource<ResourceRecord & ResourceRecord[]>({ data: { data, included } }, type)

const course: ApiResource = {
  id: '7',
  type: 'courses',
  attributes: { created_at: 'hoje', custom_features: { color_primary: '#000', items: [{ is_open: true }] } },
  relationships: {
    course_mods: { data: to('course_mods', '1', '2') },
    author: { data: to('users', '3')[0] },
    cover: { data: null },
    groups: { data: [] },
  },
  meta: { user_role: 'mentor' },
}
const mod = (id: string): ApiResource => ({
  id,
  type: 'course_mods',
  attributes: { title: `Módulo ${id}` },
  relationships: { course: { data: to('courses', '7')[0] }, reviewer: { data: to('people', '5')[0] } },
})
const person: ApiResource = {
  id: '5',
  type: 'people',
  attributes: { name: 'Ana' },
  relationships: { school: { data: to('schools', '9')[0] } },
}

describe('a read document', () => {
  test('gives records with camel-cased names, number ids, relations and meta', () => {
    const record = read(course, [mod('1')])!
    expect(record).toMatchObject({
      id: 7,
      type: 'courses',
      createdAt: 'hoje',
      customFeatures: { colorPrimary: '#000', items: [{ isOpen: true }] },
      $author: { id: 3, type: 'users' },
      $groups: [],
      meta: { userRole: 'mentor' },
    })
    expect(record).not.toHaveProperty('$cover')
    expect(record.$author).not.toHaveProperty('meta')
    // The type came along, this one record of it didn't: its place stays.
    expect(record.$courseMods).toEqual([expect.objectContaining({ id: 1, title: 'Módulo 1' }), null])
  })

  test('opens each record once, so circles end', () => {
    const [first, second] = read(course, [mod('1'), mod('2'), person])!.$courseMods as Record<
      string,
      object
    >[]
    expect(first.$course).toMatchObject({ id: 7, createdAt: 'hoje' })
    expect(first.$course).not.toHaveProperty('$courseMods')
    expect(first.$reviewer).toHaveProperty('$school')
    expect(second.$reviewer).toMatchObject({ name: 'Ana' })
    expect(second.$reviewer).not.toHaveProperty('$school')
  })

  test('opens a shared record anew under each record of a list', () => {
    const mods = read([mod('2'), mod('1')], [person], 'course_mods')!
    expect(mods.map(({ id }) => id)).toEqual([2, 1])
    expect(mods[1].$reviewer).toHaveProperty('$school')
  })

  test('tells nothing from an empty list', () => {
    expect(read(null)).toBeUndefined()
    expect(readResource({}, 'courses')).toBeUndefined()
    expect(read([])).toEqual([])
  })
})
