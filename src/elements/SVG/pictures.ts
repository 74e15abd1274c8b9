import iconBack from './icon-back.svg?no-inline'
import iconUsers from './icon-users.svg?no-inline'
import logoMorvish from './logo-morvish.svg?no-inline'

/** A picture is a file here and its address in this list; it loads when it is first shown. */
export const pictures = {
  'icon-back': iconBack,
  'icon-users': iconUsers,
  'logo-morvish': logoMorvish,
}

export type PictureName = keyof typeof pictures
