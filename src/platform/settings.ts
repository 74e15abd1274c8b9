const defaults = {
  VERSION: '2.18.5',
  BUILD_TARGET: 'mobile',
  DISTRIBUTION: 'mobile',

  API_URL: '/api',
  ACTION_CABLE_URL: '/cable',
  DEFAULT_SUBDOMAIN: 'app',
  INSTITUTION_DOMAIN: 'app',
  /** Renamed institutions: `old:new`, joined by commas. */
  RENAMED_ALIASES: '',
  /** The domain at which links from outside are cut: what follows it is a route of the app. */
  WEB_DOMAIN: 'morvish.example',
  PRODUCT_TITLE: 'Morvish',

  COOKIES_DOMAIN: '',
  COOKIE_ACCESS_TOKEN: 'morvish_token',
  COOKIE_USER_ID: 'morvish_user_id',
  COOKIE_INSTITUTION_ID: 'morvish_institution_id',
  COOKIE_VIDEO_QUALITY: 'morvish_video_quality',
  STORAGE_KEY_LOGIN_INFO: 'morvish_login_info',
  STORAGE_KEY_OFFLINE_USER: 'morvish_user',

  MAX_RETRIES_CUSTOM_LOGIN: '20',
  ACTIVITIES_REPORT_INSTITUTION_ID: '1',

  ABOUT_URL: 'https://morvish.example/sobre',
  TERMS_URL: 'https://morvish.example/termos',
  WEBSITE_URL: 'https://morvish.example',

  // Without its key a service stays out: a stand-in or nothing takes its place.
  FIREBASE_API_TOKEN: '',
  FIREBASE_PROJECT_ID: '',
  CRASH_REPORTER_KEY: '',
  CAPTCHA_SITE_KEY: '',
  SUPPORT_CHAT_TOKEN: '',
  SUPPORT_CHAT_HOST: '',
}

export type Settings = typeof defaults

function fromPage(): Partial<Settings> {
  const text = globalThis.document?.getElementById('settings')?.textContent
  return text ? JSON.parse(text) : {}
}

/** What the host says of this installation: it writes the values into the page, so no build is needed for them. */
export const settings: Readonly<Settings> = { ...defaults, ...fromPage() }
