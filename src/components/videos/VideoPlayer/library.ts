import videojs from 'video.js'
import type Player from 'video.js/dist/types/player'
import 'video.js/dist/video-js.css'
import { isPhone } from '@/platform/device'
import { loadScript } from '@/platform/scripts'
import './skin.css'

export type { Player }

const texts = {
  'Video Player': 'Vídeo',
  'Play Video': 'Reproduzir o vídeo',
  Play: 'Reproduzir',
  Pause: 'Pausar',
  Replay: 'Reproduzir de novo',
  Mute: 'Silenciar',
  Unmute: 'Ativar o som',
  'Volume Level': 'Volume',
  'Current Time': 'Tempo',
  'Progress Bar': 'Posição no vídeo',
  'progress bar timing: currentTime={1} duration={2}': '{1} de {2}',
  Loaded: 'Carregado',
  Progress: 'Andamento',
  'Picture-in-Picture': 'Janela flutuante',
  'Exit Picture-in-Picture': 'Fechar a janela flutuante',
  'Playing in picture-in-picture': 'O vídeo está na janela flutuante',
  '{1} is loading.': 'O vídeo está carregando.',
}

// Its controls keep even the keys that they have no use for; Escape, though, closes the dialog around a player.
videojs.getComponent('Component').prototype.handleKeyDown = () => {}

/** Fills the element with a player. What the library lacks, or does otherwise, stands in the component. */
export function createPlayer(place: HTMLElement): Player {
  const video = document.createElement('video')
  video.className = 'video-js vjs-default-skin vjs-morvish'
  // Older web views know no other name for `playsinline`.
  video.setAttribute('webkit-playsinline', '')
  place.append(video)
  return videojs(video, {
    controls: true,
    fill: true,
    playsinline: true,
    preload: 'metadata',
    language: 'pt-BR',
    languages: { 'pt-BR': texts },
    children: ['mediaLoader', 'posterImage', 'bigPlayButton', 'controlBar'],
    controlBar: {
      children: [
        'playToggle',
        'volumePanel',
        'currentTimeDisplay',
        'progressControl',
        ...(isPhone ? [] : ['pictureInPictureToggle']),
      ],
    },
  })
}

/** Loads what plays them. That asks their host for a script as soon as it is imported, and wouldn't tell a failure. */
export async function allowYoutube(): Promise<void> {
  if (videojs.getTech('Youtube')) return
  await loadScript('https://www.youtube.com/iframe_api')
  // @ts-expect-error -- It has no types, and nothing to call.
  await import('videojs-youtube')
}
