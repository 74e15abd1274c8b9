export interface MenuItem {
  text: string
  tab: string
  route: string
  /** The navigation icon that stands for it. */
  component: `${'Formation' | 'Course' | 'Channel' | 'Report' | 'Group' | 'Portfolio' | 'ProfileTab'}Icon`
}

/** What an institution has switched on. */
type Features = { cycle?: boolean; course?: boolean; channel?: boolean } | null

const listed = (items: [isListed: boolean | undefined, item: MenuItem][]): MenuItem[] =>
  items.filter(([isListed]) => isListed).map(([, item]) => item)

/** The areas that the web frame leads to. */
export function getSidebarItems(
  settings: Features,
  { isAdmin, isEditor }: { isAdmin: boolean; isEditor: boolean },
): MenuItem[] {
  return listed([
    [
      settings?.cycle,
      { text: 'Formação', tab: 'processes', route: '/processes', component: 'FormationIcon' },
    ],
    [settings?.course, { text: 'Cursos', tab: 'courses', route: '/courses', component: 'CourseIcon' }],
    [settings?.channel, { text: 'Canais', tab: 'channels', route: '/channels', component: 'ChannelIcon' }],
    [isAdmin || isEditor, { text: 'Relatórios', tab: 'reports', route: '/reports', component: 'ReportIcon' }],
    [isAdmin, { text: 'Grupos e Usuários', tab: 'users', route: '/settings/users', component: 'GroupIcon' }],
  ])
}

/** "/settings/groups" belongs to the area that leads to "/settings/users". */
export const isWithin = ({ route }: MenuItem, path: string) => path.startsWith(`/${route.split('/')[1]}`)

/** Who only makes cycles has no part in them, and makes them at the desk. */
export const takesPartInCycles = (roles: readonly string[]) =>
  !roles.length || roles.some((role) => role !== 'admin' && role !== 'editor')

/** The tabs of the phone frame. */
export function getTabs(settings: Features, roles: readonly string[]): MenuItem[] {
  return listed([
    [
      settings?.cycle && takesPartInCycles(roles),
      { text: 'Formações', tab: 'processes', route: '/mobile/cycles', component: 'FormationIcon' },
    ],
    [settings?.course, { text: 'Cursos', tab: 'courses', route: '/mobile/courses', component: 'CourseIcon' }],
    [true, { text: 'Portfólio', tab: 'portfolio', route: '/mobile/portfolio', component: 'PortfolioIcon' }],
    [
      settings?.channel,
      { text: 'Canais', tab: 'channels', route: '/mobile/channels', component: 'ChannelIcon' },
    ],
    [true, { text: 'Perfil', tab: 'profile', route: '/mobile/profile', component: 'ProfileTabIcon' }],
  ])
}
