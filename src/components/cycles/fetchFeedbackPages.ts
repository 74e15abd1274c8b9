import { loadPage } from '@/router/pages'

/** The code with which mentors give a feedback. Without a connection only what has come before can be opened. */
export const fetchFeedbackPages = () =>
  Promise.all([
    loadPage('pages/Mobile/Cycles/View/index')(),
    loadPage('pages/Mobile/Cycles/View/Stages/Feedback/index')(),
    import('@/components/Editor/index.vue'),
  ])
