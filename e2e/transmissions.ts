/** Where the page gets what plays transmissions. */
export const host = 'https://www.youtube.com/iframe_api'

/** Stands in for that. */
export const script = {
  contentType: 'text/javascript',
  body: `
  window.YT = {
    ready: (begin) => begin(),
    PlayerState: { PLAYING: 1 },
    Player: class {
      constructor(id, { videoId, events }) {
        document.getElementById(id).textContent = 'Vídeo ' + videoId
        setTimeout(events.onReady)
        const playVideo = () => events.onStateChange({ data: 1 })
        return new Proxy({ playVideo }, { get: (own, name) => own[name] ?? (() => []) })
      }
    },
  }`,
}
