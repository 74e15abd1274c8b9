import logoMorvish from './logo-morvish.svg?no-inline'

/** A picture is a file here and its address in this list; it loads when it is first shown. */
export const pictures = {
  'logo-morvish': logoMorvish,
}

export type PictureName = keyof typeof pictures
