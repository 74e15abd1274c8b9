declare module 'virtual:pages' {
  const pages: Record<string, (() => Promise<{ default: import('vue').Component }>) | undefined>
  export default pages
}
