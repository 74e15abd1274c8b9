import iconAccountBalance from '@/statics/kit/icon-account_balance.svg?no-inline'
import iconAddPhotoAlternate from '@/statics/kit/icon-add_photo_alternate.svg?no-inline'
import iconOrganization from '@/statics/kit/icon-organization.svg?no-inline'
import iconPicture from '@/statics/kit/icon-picture.svg?no-inline'
import iconTrash from '@/statics/kit/icon-trash.svg?no-inline'
import iconBack from './icon-back.svg?no-inline'
import iconUsers from './icon-users.svg?no-inline'
import logoMorvish from './logo-morvish.svg?no-inline'

/** A picture is a file here and its address in this list; it loads when it is first shown. */
export const pictures = {
  'icon-account_balance': iconAccountBalance,
  'icon-add_photo_alternate': iconAddPhotoAlternate,
  'icon-organization': iconOrganization,
  'icon-picture': iconPicture,
  'icon-trash': iconTrash,
  'icon-back': iconBack,
  'icon-users': iconUsers,
  'logo-morvish': logoMorvish,
}

export type PictureName = keyof typeof pictures
