import { defineComponent } from 'vue'
import type LoadedContent from '@/components/LoadedContent/index.vue'
import { courseFilters, coursesOf, findCourses } from '@/domain/courseLists'
import type { ListedCourse } from '@/domain/courses'
import { drawnInLots } from '@/mixins/drawnInLots'
import picture from '@/statics/kit/empty-list.svg'
import { mapActions, mapGetters } from '@/store/map'

/** The list of a user's courses, at the desk and on phones. Its `LoadedContent` has the ref `content`. */
export default defineComponent({
  mixins: [drawnInLots(24)],
  data: () => ({ courseFilters, picture, search: '', filters: [] as string[] }),
  computed: {
    ...mapGetters({ courses: 'courses/getAll', lateEnds: 'courses/lateEnds' }),
    moderated(): ListedCourse[] {
      return coursesOf(this.courses, 'moderator')
    },
    /** All of the open tab: that is for the page to say. */
    listed(): ListedCourse[] {
      return this.courses
    },
    found(): ListedCourse[] {
      return findCourses(this.listed, this.search, this.filters)
    },
  },
  watch: {
    search: 'drawFirst',
    /** Each tab has its own. */
    filters: 'drawFirst',
    lateEnds(count: number) {
      if (count) this.reload()
    },
    /** Back from what lay over the list: answers were graded there, and comments judged. */
    '$route.params.courseId': {
      flush: 'post',
      handler(courseId?: string) {
        if (!courseId) this.reload()
      },
    },
  },
  methods: {
    ...mapActions({ fetchCourses: 'courses/fetchAll' }),
    /** The user has gone on in one. */
    reload() {
      void (this.$refs.content as InstanceType<typeof LoadedContent> | null)?.refresh()
    },
  },
})
