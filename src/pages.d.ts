declare module 'virtual:pages' {
  const pages: Record<string, import('./router/pages').PageLoader | undefined>
  export default pages
}
