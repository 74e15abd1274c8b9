import { questionnaire } from '../questionnaire'
import type { AreaModule } from '../typing'
import channels from './channels'
import courses from './courses'
import courseStage from './courseStage'
import cycleCourses from './cycleCourses'
import cycleRelationshipsCourses from './cycleRelationshipsCourses'
import cycles from './cycles'
import feedback from './feedback'
import feedbackSelfReflection from './feedbackSelfReflection'
import evidence from './evidence'
import finalProject from './finalProject'
import form from './form'
import generalReports from './generalReports'
import genericResources from './genericResources'
import groups from './groups'
import groupSelection from './groupSelection'
import growthProcess from './growthProcess'
import iframely from './iframely'
import institutionDetails from './institutionDetails'
import levelingForms from './levelingForms'
import levelingFormRules from './levelingForms/rules'
import medium from './medium'
import messages from './messages'
import nest from './nest'
import notificationsConfig from './notificationsConfig'
import offlineCycles from './offlineCycles'
import ratedChanges from './ratedChanges'
import reflection from './reflection'
import reports from './reports'
import rubrics from './rubrics'
import scales from './scales'
import serverJobs from './serverJobs'
import settingsCycles from './settingsCycles'
import settingsGroups from './settingsGroups'
import smallFilesUpload from './smallFilesUpload'
import sync from './sync'
import unsentTexts from './unsentTexts'
import users from './users'
import videoComments from './videoComments'
import videoList from './videoList'
import videoPlayer from './videoPlayer'
import videoUpload from './videoUpload'

/** The modules of everything behind the sign-in: they come with its first page, as one script. */
export const areaModules = {
  channels,
  courses,
  courseStage,
  cycleCourses,
  cycleRelationshipsCourses,
  cycles,
  feedback,
  feedbackSelfReflection,
  evidence,
  finalEvaluation: questionnaire('final_evaluations'),
  finalProject,
  form,
  generalReports,
  genericResources,
  groups,
  groupSelection,
  growthProcess,
  iframely,
  institutionDetails,
  leveling: questionnaire('levelings'),
  levelingForms,
  levelingFormRules,
  medium,
  messages,
  nest,
  notifications_config: notificationsConfig,
  offlineCycles,
  ratedChanges,
  reflection,
  reports,
  rubrics,
  scales,
  serverJobs,
  settingsCycles,
  settingsGroups,
  smallFilesUpload,
  sync,
  unsentTexts,
  users,
  videoComments,
  videoList,
  videoPlayer,
  videoUpload,
} satisfies Record<string, AreaModule>
