/**
 * Holds the app's settings: a table gives each a default and a check, and values found in the
 * page's `settings` element go over the defaults. All of it runs once, when the module is first
 * imported, and a value that fails its check throws there, so whatever imports `settings` doesn't
 * start. Checks return the end of a sentence that begins with the setting's name, or false where
 * nothing is wrong.
 */
interface Setting {
  value: string
  /** What is wrong with another value, if anything. */
  check(value: string): string | false
}

const text = (value: string): Setting => ({ value, check: (given) => !given && 'is missing' })

const optional: Setting = { value: '', check: () => false }

const count = (value: string): Setting => ({
  value,
  check: (given) => !/^\d+$/.test(given) && `must be a whole number, not "${given}"`,
})

/**
 * "/api" passes; "/" alone and "api.example/" don't.
 */
const address = (value: string): Setting => ({
  value,
  check: (given) =>
    !/^(\/|(https?|wss?):\/\/).*[^/]$/.test(given) &&
    `must be an address or a path without a slash at its end, not "${given}"`,
})

/**
 * Empty has to be let through first, as `address` refuses it.
 */
const optionalAddress: Setting = { value: '', check: (given) => given !== '' && address('').check(given) }

const hosts: Setting = {
  value: '',
  // "a.example,b.example:8080" passes. A scheme, a space or a comma at the end doesn't, since a
  // name must follow each comma.
  check: (given) =>
    !/^([\w.-]+(:\d+)?(,\b|$))*$/.test(given) && `must be names of hosts, joined by commas, not "${given}"`,
}

// `.env.example` explains each.
const table = {
  VERSION: text('2.18.5'),
  BUILD_TARGET: text('mobile'),
  PRODUCT_TITLE: text('Morvish'),

  API_URL: address('/api'),
  ACTION_CABLE_URL: address('/cable'),
  DEFAULT_SUBDOMAIN: text('app'),
  INSTITUTION_DOMAIN: text('app'),
  RENAMED_ALIASES: optional,
  WEB_DOMAIN: text('morvish.example'),

  COOKIES_DOMAIN: optional,
  COOKIE_ACCESS_TOKEN: text('morvish_token'),
  COOKIE_USER_ID: text('morvish_user_id'),
  COOKIE_INSTITUTION_ID: text('morvish_institution_id'),
  STORAGE_KEY_LOGIN_INFO: text('morvish_login_info'),
  STORAGE_KEY_OFFLINE_USER: text('morvish_user'),
  STORAGE_KEY_OFFLINE_PROCESS_LIST: text('morvish_offline_cycle_list'),
  STORAGE_KEY_OFFLINE_PROCESS_ITEM: text('morvish_offline_cycle_item'),

  PLAYER_HOSTS: hosts,
  DEFAULT_LIMIT_SMALL_FILES_UPLOAD: count('20'),
  MAX_RETRIES_CUSTOM_LOGIN: count('20'),
  OFFLINE_GROWTH_PROCESS_LIMIT: count('20'),
  ACTIVITIES_REPORT_INSTITUTION_ID: count('1'),
  DALQUIN_INSTITUTION_ID: count('69'),
  FORM_ACTIVITY_PRODUCT: text('morvish'),

  ABOUT_URL: address('https://morvish.example/sobre'),
  TERMS_URL: address('https://morvish.example/termos'),
  WEBSITE_URL: address('https://morvish.example'),

  RECORDER_NAME: text('Morvish Câmera'),
  RECORDER_LINK_URL: address('https://app.morvish.example'),
  RECORDER_ANDROID_ID: text('example.morvish.camera'),
  RECORDER_IOS_ID: text('example.morvish.camera'),
  RECORDER_IOS_STORE_ID: count('1000000001'),

  S3_URL: optionalAddress,
  S3_REGION: optional,
  S3_BUCKET: optional,
  AWS_KEY: optional,
  DOCUMENT_VIEWER_URL: optionalAddress,
  IFRAMELY_URL: optionalAddress,
  IFRAMELY_API_KEY: optional,

  FIREBASE_API_TOKEN: optional,
  FIREBASE_PROJECT_ID: optional,
  CRASH_REPORTER_KEY: optional,
  CAPTCHA_SITE_KEY: optional,
  SUPPORT_CHAT_TOKEN: optional,
  SUPPORT_CHAT_HOST: optional,
}

/**
 * Taken from the table, so a pair or a use of a setting that isn't in there fails to compile.
 */
type Name = keyof typeof table
type Settings = Readonly<Record<Name, string>>

/** Services that need two settings, or none. */
const pairs: [Name, Name][] = [
  ['S3_URL', 'S3_REGION'],
  ['S3_URL', 'S3_BUCKET'],
  ['S3_URL', 'AWS_KEY'],
  ['IFRAMELY_URL', 'IFRAMELY_API_KEY'],
  ['FIREBASE_API_TOKEN', 'FIREBASE_PROJECT_ID'],
  ['SUPPORT_CHAT_TOKEN', 'SUPPORT_CHAT_HOST'],
]

export const settingNames = Object.keys(table) as Name[]

/** The given settings over the defaults. A wrong or missing one is an error that names it. */
export function readSettings(given: Partial<Record<string, string>>): Settings {
  const settings = Object.fromEntries(
    settingNames.map((name) => {
      // Only a setting that isn't given falls back to its default. An empty one stays empty, and
      // is an error where `text` checks it.
      const value = given[name] ?? table[name].value
      const fault = table[name].check(value)
      if (fault) throw new Error(`The setting ${name} ${fault}.`)
      return [name, value]
    }),
  ) as Settings
  for (const [one, other] of pairs) {
    // Names the empty half of a pair: a FIREBASE_API_TOKEN alone gives FIREBASE_PROJECT_ID. Two
    // empty halves give an empty string, which passes.
    const missing = settings[one] ? !settings[other] && other : settings[other] && one
    if (missing) throw new Error(`The setting ${missing} is missing.`)
  }
  return settings
}

function fromPage() {
  // Where there is no document, as in Node, or no such element, the defaults stand. Text that
  // isn't JSON throws.
  const page = globalThis.document?.getElementById('settings')?.textContent
  const given: Partial<Record<string, string>> = page ? JSON.parse(page) : {}
  // The page can carry the settings of another release: the app starts all the same.
  for (const name in given) if (!(name in table)) console.error(`There is no setting ${name}.`)
  const { COOKIES_DOMAIN: domain = '' } = given
  // A dot goes before both, so that only whole labels match: "example.com" is an end of
  // "app.example.com", "ample.com" is not. A mismatch is only logged.
  if (domain && !`.${location.hostname}`.endsWith(domain.replace(/^\.?/, '.')))
    console.error(`The setting COOKIES_DOMAIN must be an end of ${location.hostname}, not "${domain}".`)
  return given
}

/** What the host says of this installation: it writes the values into the page, so no build is needed for them. */
export const settings = readSettings(fromPage())
