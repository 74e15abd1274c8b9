declare module 'virtual:pages' {
  const pages: Record<string, import('./router/pages').PageLoader>
  export default pages
}
