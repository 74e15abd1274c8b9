import type { RouteRecordRaw } from 'vue-router'
import { courseMode, phoneAddress } from '@/domain/courseModes'
import { sameId } from '@/helpers/ids'
import { settings } from '@/platform/settings'
import { rootStore } from '@/store'
import { loadPage, type PageLoader } from './pages'
import { guardByAbility, guardByArea, guardByRole, type Guard } from './permissionGuards'

declare module 'vue-router' {
  interface RouteMeta {
    requiresAuth?: boolean
    /** The user is signed out before it leads on. */
    signsOut?: boolean
    /** Shows what a link says: another link mounts it anew. */
    opensLinks?: boolean
    /** Each of its addresses is a page of its own. */
    mountsAnew?: boolean
    /** As long as this parameter stays, so does the page, with all that is typed in it. */
    staysFor?: string
    /** It lies over the page around it: a step back closes it. */
    isDialog?: boolean
    /** Asked on every navigation to the page or to one inside it. */
    guards?: Guard[]
    /** Notification preferences: those of the institution, not the user's own. */
    institutionPage?: boolean
    /** Cycle lists: the cards open the history of their cycle. */
    history?: boolean
  }
}

type Options = Pick<RouteRecordRaw, 'name' | 'redirect' | 'meta' | 'children'> & {
  props?: Record<string, unknown>
  guards?: Guard[]
}

/** Behind the sign-in a page is named by its source path. Those of visitors come by themselves, at once. */
function page(
  path: string,
  file: string | PageLoader,
  { guards, meta, ...options }: Options = {},
): RouteRecordRaw {
  const component = typeof file === 'string' ? loadPage(file) : file
  return { path, component, ...options, meta: { ...meta, guards } } as RouteRecordRaw
}

/** A path without a page of its own: the guard always leads on. */
function crossing(path: string, guard: Guard): RouteRecordRaw {
  return { path, component: { render: () => null }, meta: { guards: [guard] } }
}

const signedIn = (routes: RouteRecordRaw[]): RouteRecordRaw[] =>
  routes.map((route) => ({ ...route, meta: { ...route.meta, requiresAuth: true } }))

const openingLinks = (routes: RouteRecordRaw[]): RouteRecordRaw[] =>
  routes.map((route) => ({ ...route, meta: { ...route.meta, opensLinks: true } }))

/** Leads to another page, with the parameters of the one that was asked for. */
function leadTo(path: string, { withQuery = false } = {}): Guard {
  return ({ params, ...to }) => {
    const target = path.replace(/:(\w+)/g, (_, name) => encodeURIComponent(String(params[name])))
    return withQuery ? target + to.fullPath.slice(to.path.length) : target
  }
}

const cycles = guardByArea('cycle')
/** Those of a cycle are open with it, too. Its reports lead to what one participant has answered. */
const courses: Guard = (to) => {
  const detour = guardByArea('course')(to)
  const { processId, cycleId, userId } = courseMode(to) ?? {}
  return detour && (processId || cycleId || userId) ? cycles(to) : detour
}
const channels = guardByArea('channel')

const administrators = guardByRole({ admin: true })
const moderators = guardByRole({ admin: true, editor: true })
const participants = guardByRole({ admin: false, editor: false, default: true })
const reporters = guardByRole({ admin: true, gestor: true, editor: true })
const statistics = guardByRole({ super_admin: true, admin: '/', gestor: '/', mentor: '/', professor: '/' })

/** A notice leads mentors here, too: what they may see of it are their own processes. */
const formationReports: Guard = (to) => {
  const detour = reporters(to)
  return detour && to.matched.at(-1)!.path === '/reports/formations' ? '/processes/mentor' : detour
}

/** Dialogs, and those over them. */
const overPage = (route: RouteRecordRaw): RouteRecordRaw =>
  ({
    ...route,
    meta: { ...route.meta, isDialog: true },
    children: route.children?.map(overPage),
  }) as RouteRecordRaw

const home = guardByRole({ admin: '/courses', editor: '/courses', default: '/processes' }, true)

/** The tabs of those who make the cycles, in their order. */
const cycleTabs = {
  all: 'pages/Web/Cycles/ListByRole/Admin/Tabs/Cycles/index',
  evaluations: 'pages/Web/Settings/Rubrics/index',
  scales: 'pages/Web/Settings/Scales/index',
  levelings: 'pages/Web/Cycles/ListByRole/Admin/Tabs/Levelings/index',
}
export type CycleTab = keyof typeof cycleTabs
export const cycleTabNames = Object.keys(cycleTabs) as CycleTab[]

const cyclesOfRole = guardByRole({
  admin: '/processes/all',
  editor: '/processes/all',
  default: '/processes/mentored',
})
/** Without a tab in the address, the first one that the role has. */
const ownCycles: Guard = (to) =>
  to.matched.at(-1)!.path === '/processes'
    ? `${cyclesOfRole(to)}${to.fullPath.slice(to.path.length)}`
    : undefined

const activities: Guard = () => {
  const { id } = rootStore.getters.getCurrentInstitution
  return sameId(id, settings.ACTIVITIES_REPORT_INSTITUTION_ID) ? undefined : '/'
}

/** Most pages exist twice, and each device has its own: the guards know which one this is. */
export function createRoutes(isPhone: boolean): RouteRecordRaw[] {
  const stay: Guard = () => undefined
  const onPhone: typeof leadTo = (...target) => (isPhone ? leadTo(...target) : stay)
  const onDesktop: typeof leadTo = (...target) => (isPhone ? stay : leadTo(...target))

  /** An address that names a course opens the same there. */
  const onPhoneCourse = (otherwise: string): Guard => {
    const lead = onPhone(otherwise)
    return (to) => {
      const mode = isPhone ? courseMode(to) : undefined
      return mode ? phoneAddress(mode) : lead(to)
    }
  }

  /** What was typed can name none. */
  const namesCourse: Guard = (to) => (courseMode(to) ? undefined : '/courses')

  const coursePage = (path: string, file: string, name?: string) =>
    page(`/courses/:courseId${path}`, file, {
      name,
      meta: { mountsAnew: true },
      guards: [courses, onPhoneCourse('/mobile/courses'), namesCourse],
    })

  return [
    // Sign-in and session
    page('/login', () => import('../pages/Login/index.vue'), {
      guards: [onPhone('/mobile/login', { withQuery: true })],
    }),
    page('/mobile/login', () => import('../pages/Login/index.vue'), {
      guards: [onDesktop('/login', { withQuery: true })],
    }),
    { path: '/logout', component: { render: () => null }, meta: { signsOut: true } },
    ...openingLinks([
      page('/sso', () => import('../pages/Web/SingleSignOn/index.vue')),
      page('/invite/:token', () => import('../pages/Web/SignUp/SignUp.vue'), {
        guards: [onPhone('/mobile/invite/:token')],
      }),
      page('/mobile/invite/:token', () => import('../pages/Mobile/SignUp/SignUp.vue')),
      page('/invite-cycle', () => import('../pages/Web/SignUpCPF/SignUpCPF.vue')),
      page('/recovery/:token', () => import('../pages/Web/ChangePassword/ChangePassword.vue')),
    ]),
    page('/youtube-live', 'pages/Web/YoutubeLive'),
    { path: '/:path(.*)*', redirect: '/processes' },

    ...signedIn([
      // Home
      crossing('/', home),
      page('/dashboard', 'pages/Web/Dashboard/index', {
        guards: [
          isPhone
            ? guardByRole({ admin: '/mobile/courses', editor: '/mobile/courses', default: '/mobile/cycles' })
            : guardByRole({ super_admin: '/nest', default: true }),
        ],
      }),
      page('/institution/selection', 'pages/Web/SelectInstitution/SelectInstitution'),

      // Cycles
      page('/cycle/:id/preview', 'pages/Web/Cycles/View/CyclePreview/index', {
        guards: [cycles, onPhone('/mobile/cycle/:id/preview')],
      }),
      page('/cycle/:id', 'pages/Web/Cycles/View/index', {
        name: 'cycle',
        meta: { staysFor: 'id' },
        guards: [cycles, onPhoneCourse('/mobile/cycle/:id')],
        children: [
          page('course/:courseId/evaluation', 'pages/Web/Content/Tabs/Courses/View/GradingView', {
            name: 'cycle-course-evaluation-web',
            guards: [namesCourse],
          }),
        ],
      }),
      page('/cycle/:id/courses', 'pages/Web/Cycles/ListByRole/Viewer/components/CourseList/index', {
        name: 'cycle-courses',
      }),
      page('/cycle/:id/:stage', 'pages/Web/Cycles/View/index', {
        name: 'cycleStage',
        meta: { staysFor: 'id' },
        guards: [cycles, onPhone('/mobile/cycle/:id/:stage')],
      }),
      page('/processes/:slug/manager', 'pages/Web/Cycles/OldFilesToRefactor/Manager/View/index', {
        guards: [cycles, guardByRole({ gestor: true })],
      }),
      page('/processes/evaluations/:id/preview', 'pages/Web/Settings/Rubrics/Preview/Preview', {
        guards: [cycles],
      }),
      page('/processes', 'pages/Web/Cycles/index', {
        guards: [onPhone('/mobile/cycles'), ownCycles],
        children: [
          ...Object.entries(cycleTabs).map(([tab, file]) =>
            page(tab, file, { guards: [cycles, moderators] }),
          ),
          page('all/create', cycleTabs.all, { guards: [cycles, moderators] }),
          page('mentored', 'pages/Web/Cycles/ListByRole/Viewer/index', {
            guards: [cycles, participants],
            props: { mentored: true, mentor: false },
            meta: { history: true },
          }),
          page('mentor', 'pages/Web/Cycles/ListByRole/Viewer/index', {
            guards: [cycles, participants],
            props: { mentored: false, mentor: true },
          }),
          page('manager', 'pages/Web/Cycles/ListByRole/Viewer/index', {
            guards: [cycles, participants],
            props: { mentored: false, mentor: false },
          }),
        ],
      }),

      // The user's own area
      page('/user', 'pages/Web/User/index', {
        redirect: '/user/gallery',
        children: [
          page('gallery', 'pages/Web/User/Gallery/index', { guards: [onPhone('/mobile/portfolio')] }),
          page('favorites', 'pages/Web/User/Favorites/index'),
          page('profile', 'pages/Web/User/Profile/index'),
          page('notifications', 'pages/Web/Notifications/index'),
        ],
      }),

      // Institution and settings
      page('/institution', 'pages/Web/InstitutionSettings/InstitutionSettings', {
        redirect: '/institution/configuration',
        guards: [administrators],
        children: [
          page('configuration', 'pages/Web/InstitutionSettings/General/General', { name: 'configuration' }),
          page('notifications', 'pages/Web/Notifications/index', {
            name: 'notifications',
            meta: { institutionPage: true },
          }),
        ],
      }),
      page('/settings', 'pages/Web/Settings/Settings', {
        redirect: '/settings/users',
        guards: [guardByAbility('manage', 'User')],
        children: [
          page('users', 'pages/Web/Settings/Users/Users'),
          page('groups', 'pages/Web/Settings/Groups/Groups'),
        ],
      }),

      // Phone pages
      page('/mobile/portfolio', 'pages/Mobile/Portfolio/index', { guards: [onDesktop('/user/gallery')] }),
      page('/mobile/profile', 'pages/Mobile/Profile/index'),
      page('/mobile/cycles', 'pages/Mobile/Cycles/index', { guards: [cycles, onDesktop('/processes')] }),
      page('/mobile/processes/history', 'pages/Mobile/Cycles/History/index', {
        guards: [cycles, onDesktop('/processes')],
      }),
      page('/mobile/cycle/:id', 'pages/Mobile/Cycles/View/index', {
        guards: [cycles, onDesktop('/cycle/:id')],
        children: [
          page('finalProjects', 'pages/Mobile/Cycles/View/Stages/FinalProject/index'),
          page('courseStages', 'pages/Mobile/Cycles/View/Stages/Courses/index'),
          page('courses-evaluation', 'pages/Mobile/Cycles/View/Stages/CoursesEvaluation/index', {
            name: 'courses-evaluation',
            children: [
              page(':courseId/activities', 'pages/Mobile/Courses/ActivityList/index', {
                name: 'course-activities',
                meta: { isDialog: true },
                children: [
                  page(':activityId', 'pages/Mobile/Courses/ActivityEvaluation/index', {
                    name: 'cycle-activity-evaluation',
                    meta: { isDialog: true },
                  }),
                ],
              }),
            ],
          }),
          page('evidences', 'pages/Mobile/Cycles/View/Stages/Evidences/index'),
          page('selfReflections', 'pages/Mobile/Cycles/View/Stages/SelfReflection/index'),
          page('feedbacks', 'pages/Mobile/Cycles/View/Stages/Feedback/index'),
          page('levelings', 'pages/Mobile/Cycles/View/Stages/Leveling/index'),
          page('finalEvaluations', 'pages/Mobile/Cycles/View/Stages/FinalEvaluation/index'),
        ],
      }),
      page('/mobile/cycle/:id/preview', 'pages/Mobile/Cycles/Preview/index', {
        guards: [cycles, onDesktop('/cycle/:id/preview')],
        children: [
          page('finalProjects', 'pages/Web/Cycles/View/CyclePreview/FinalProjectPreview'),
          page('selfReflections', 'pages/Mobile/Cycles/Preview/RubricPreview/index'),
          page('feedbacks', 'pages/Mobile/Cycles/Preview/RubricPreview/index'),
          page('levelings', 'pages/Web/Cycles/View/CyclePreview/LevelingFormPreview'),
          page('finalEvaluations', 'pages/Web/Cycles/View/CyclePreview/LevelingFormPreview'),
          page('courses', 'pages/Web/Cycles/View/CyclePreview/CoursesPreview', {
            name: 'cycle-courses-preview-mobile',
            children: [
              page(':courseId', 'pages/Mobile/Courses/ActivityList/index', {
                name: 'cycle-course-preview-mobile',
                meta: { isDialog: true },
              }),
            ],
          }),
        ],
      }),
      page('/mobile/channels', 'pages/Mobile/Channels/Channels', {
        guards: [channels, onDesktop('/channels')],
      }),
      page('/mobile/channels/:channelSlug', 'pages/Mobile/Channels/View/index', {
        guards: [channels, onDesktop('/channels/:channelSlug')],
      }),
      page('/mobile/courses', 'pages/Mobile/Courses/index', {
        name: 'courses-mobile',
        guards: [courses, onDesktop('/')],
        children: [
          page(':courseId/preview', 'pages/Mobile/Courses/ActivityList/index', {
            name: 'moderator-course-preview-mobile',
            meta: { isDialog: true },
          }),
          page(':courseId/activities', 'pages/Mobile/Courses/ActivityList/index', {
            name: 'activities-evaluation',
            meta: { isDialog: true },
            children: [
              page(':activityId/evaluation', 'pages/Mobile/Courses/ActivityEvaluation/index', {
                name: 'activity-evaluation',
                meta: { isDialog: true },
              }),
            ],
          }),
          page(':courseId/comments', 'pages/Mobile/Courses/ActivityList/index', {
            name: 'comments-approval-mobile',
            meta: { isDialog: true },
            children: [
              page(':activityId', 'pages/Mobile/Courses/ActivityEvaluation/index', {
                name: 'activity-comments-approval-mobile',
                meta: { isDialog: true },
              }),
            ],
          }),
          page(':courseId/participants', 'pages/Mobile/Courses/UserList/index', {
            name: 'course-participants',
            meta: { isDialog: true },
            children: [
              page(':participantId/activities', 'pages/Mobile/Courses/ActivityList/index', {
                name: 'participant-course-activities',
                meta: { isDialog: true },
                children: [
                  page(':activityId/evaluation', 'pages/Mobile/Courses/ActivityEvaluation/index', {
                    name: 'participant-activity-evaluation',
                    meta: { isDialog: true },
                  }),
                ],
              }),
            ],
          }),
        ],
      }),

      // Courses and channels
      page('/courses', 'pages/Web/Content/Tabs/Courses/index', {
        name: 'courses',
        guards: [courses, onPhoneCourse('/mobile/courses')],
        children: [
          page(':courseId/users', 'pages/Web/Content/Tabs/Courses/ParticipantsDialog/index', {
            name: 'course-users-web',
            guards: [namesCourse],
            meta: { isDialog: true },
          }),
        ],
      }),
      page('/courses/create', 'pages/Web/Content/Tabs/Courses/index', {
        name: 'courseCreate',
        guards: [courses, onPhone('/mobile/courses')],
      }),
      coursePage('', 'pages/Web/Content/Tabs/Courses/View/index'),
      coursePage('/preview', 'pages/Web/Content/Tabs/Courses/View/index', 'course-preview-web'),
      coursePage(
        '/evaluation',
        'pages/Web/Content/Tabs/Courses/View/GradingView',
        'evaluation-web-by-activity',
      ),
      coursePage('/comments', 'pages/Web/Content/Tabs/Courses/View/GradingView', 'comments-approval-web'),
      coursePage(
        '/users/:userId/evaluation',
        'pages/Web/Content/Tabs/Courses/View/GradingView',
        'course-user-evaluation-web',
      ),
      page('/channels', 'pages/Web/Content/Tabs/Channels/index', {
        guards: [channels, onPhone('/mobile/channels')],
      }),
      page('/channels/:channelSlug', 'pages/Web/Content/Tabs/Channels/View/index', {
        guards: [channels, onPhone('/mobile/channels/:channelSlug', { withQuery: true })],
      }),

      // Statistics
      page('/nest', 'layouts/Web/Nest', {
        redirect: '/nest/statistics',
        guards: [statistics],
        children: [page('statistics', 'pages/Web/Nest/Statistics/index')],
      }),

      // Reports
      page('/reports', 'pages/Web/Reports/Reports', {
        redirect: '/reports/general',
        children: [
          page('general', 'pages/Web/Reports/General/index', { guards: [reporters] }),
          page('users', 'pages/Web/Reports/Users/index', { guards: [reporters], meta: { isDialog: true } }),
          page('formations', 'pages/Web/Reports/Formations/index', {
            guards: [formationReports],
            children: [
              page(':id/mentors', 'pages/Web/Reports/Formations/Mentors/index'),
              page(
                ':id/mentor/:mentorId/:step',
                'pages/Web/Reports/Formations/Mentors/DialogMentorDetail/index',
              ),
              page(':id/managers', 'pages/Web/Reports/Formations/Managers/index'),
              page(
                ':id/managers/:managerId',
                'pages/Web/Reports/Formations/Managers/DialogManagerDetail/index',
              ),
              page(':id/placement', 'pages/Web/Reports/Formations/Steps/Placement/index'),
              page(':cycleId/courses', 'pages/Web/Reports/Formations/Steps/Course/index', {
                children: [page(':courseId', 'pages/Web/Reports/Courses/Course/index')],
              }),
              page(':id/feedback', 'pages/Web/Reports/Formations/Steps/Feedback/index'),
              page(':id/final_evaluation', 'pages/Web/Reports/Formations/Steps/FinalEvaluation/index'),
              page(':id/final_project', 'pages/Web/Reports/Formations/Steps/FinalProject/index'),
              page(':id/self_reflection', 'pages/Web/Reports/Formations/Steps/SelfReflection/index'),
              page(':id/evidence', 'pages/Web/Reports/Formations/Steps/Evidence/index'),
            ].map(overPage),
          }),
          page('courses', 'pages/Web/Reports/Courses/index', {
            guards: [reporters],
            children: [
              page(':courseId', 'pages/Web/Reports/Courses/Course/index', {
                meta: { isDialog: true },
                children: [
                  page('users/:userId', 'pages/Web/Content/Tabs/Courses/View/GradingView', {
                    name: 'user-course-details',
                    guards: [namesCourse],
                  }),
                ],
              }),
            ],
          }),
          page('activities', 'pages/Web/Reports/Activities/index', {
            guards: [activities, reporters],
            children: [
              page(':dataId/:reportType', 'pages/Web/Reports/Activities/DialogActivitiesDetails/index', {
                meta: { isDialog: true },
              }),
            ],
          }),
          page('channels', 'pages/Web/Reports/Channels/index', {
            guards: [reporters],
            children: [
              page(':channelId/videos/:videoId', 'pages/Web/Reports/Channels/VideoDetails/index', {
                meta: { isDialog: true },
              }),
            ],
          }),
        ],
      }),
      page('/reports-old', 'pages/Web/ReportsOld/index', { guards: [reporters] }),
    ]),
  ]
}
