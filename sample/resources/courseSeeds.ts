import { seed } from '../kit'
import { addCourse } from './describedCourses'
import { literacyCourse } from './literacyCourse'
import { otherCourses } from './otherCourses'
import { stageCourses } from './stageCourses'

seed((world, _documents, files) => {
  for (const described of [literacyCourse, ...otherCourses, ...stageCourses])
    addCourse(world, described, files.addressOf)
  const [{ id: cycleId }] = world.cycles.where('name', 'Escrita criativa')
  const courseIds = stageCourses.slice(0, 2).map(({ name }) => world.courses.where('name', name)[0].id)
  world.cycleCourses.add({ cycleId, levelingFormRuleId: null, courseIds })
})
