import {
  hasCriteria,
  type Competency,
  type Criterion,
  type LevelDescription,
  type Rubric,
  type RubricEntry,
  type RubricQuestion,
} from '@/domain/rubrics'
import type { ApiDocument } from '@/services/http'
import {
  denormalizeResource,
  normalizeDocument,
  type NormalizedIndex,
  type NormalizedRecord,
} from '@/services/jsonApi'

// Forms are read otherwise than other records: their ids stay texts, and the editor's marks lie beside their fields.

const rowsOf = (index: NormalizedIndex, type: string) =>
  Object.values(index[type] ?? {}) as NormalizedRecord[]

const linksOf = (record: NormalizedRecord | undefined, relation: string) =>
  [record?.relationships?.[relation]?.data ?? []].flat()

const relatedTo = (record: NormalizedRecord, relation: string, index: NormalizedIndex) =>
  linksOf(record, relation).flatMap(({ id, type }) => index[type]?.[id] ?? [])

const fieldsOf = <T>({ id, attributes }: NormalizedRecord) => ({ id, ...attributes }) as T

function readEntry(record: NormalizedRecord, { competencies = {} }: NormalizedIndex): RubricEntry {
  const { byCriteria } = record.attributes as Pick<RubricEntry, 'byCriteria'>
  const structure = {
    byCriteria,
    criteria: linksOf(record, 'criteria'),
    competencies: linksOf(record, 'competencies').map(({ id }) => ({
      criteria: linksOf(competencies[id], 'criteria'),
    })),
  }
  return {
    ...fieldsOf<RubricEntry>(record),
    ...record.relationships,
    withoutCriteria: !hasCriteria(structure),
  }
}

/** The forms of a document, in its order. Their competencies have to come along. */
export function readEntries(document: ApiDocument, index = normalizeDocument(document)): RubricEntry[] {
  return [document.data ?? []].flat().map(({ id }) => readEntry(index.rubrics![id]!, index))
}

const readCriterion = (record: NormalizedRecord, index: NormalizedIndex): Criterion => ({
  ...fieldsOf<Criterion>(record),
  evaluationScales: relatedTo(record, 'evaluationScales', index).map(fieldsOf<LevelDescription>),
})

export const readCriteria = (index: NormalizedIndex): Criterion[] =>
  rowsOf(index, 'criteria').map((record) => readCriterion(record, index))

export const readCompetencies = (index: NormalizedIndex): Competency[] =>
  rowsOf(index, 'competencies').map((record) => ({
    ...fieldsOf<Competency>(record),
    criteria: relatedTo(record, 'criteria', index)
      .map((criterion) => readCriterion(criterion, index))
      .sort((one, other) => Number(one.number) - Number(other.number)),
  }))

/** One form with its scale and its questions; competencies and criteria are read by themselves. */
export function readRubric(index: NormalizedIndex, id: Rubric['id']) {
  const [record] = rowsOf(index, 'rubrics')
  const questions = rowsOf(index, 'questions').map((row) => denormalizeResource(row, index) as RubricQuestion)
  return {
    ...fieldsOf<Pick<Rubric, 'name' | 'description' | 'byCriteria'>>(record),
    id,
    scale: (relatedTo(record, 'scale', index)[0] ?? null) as Rubric['scale'],
    withoutCriteria: readEntry(record, index).withoutCriteria,
    cycles: record.relationships?.cycles as Rubric['cycles'],
    checklists: questions.filter(({ kind }) => kind === 'checklist'),
    selectionLists: questions.filter(({ kind }) => kind === 'multiple_choice'),
  }
}
