/*
 * Keeps the devices on which the signed-in user gets push messages, and clears a token from other
 * rows before writing it, so that it stands in one row.
 */
import { reply, signedIn, textOf, type Resource, type Row, type World } from '../kit'

interface PushDevice extends Row {
  userId: number
  token: string
  platform: string
  product: string
}

export const pushDevices: Resource<PushDevice> = { attributes: ['token', 'platform', 'product'] }

/**
 * Picks just these fields, so a `userId` in the request can't reach the row.
 */
const readDevice = ({ token, platform, product }: Record<string, unknown>) => ({
  token: textOf(token),
  platform: textOf(platform),
  product: textOf(product),
})

/** A phone serves whoever registered it last: a former user may have left without a word. */
function takeToken(world: World, token: string, own?: Row) {
  for (const device of world.pushDevices.where('token', token)) {
    if (device.id !== own?.id) world.pushDevices.remove(device)
  }
}

signedIn.post('devices', ({ world, user, attributes }) => {
  const device = readDevice(attributes)
  // Has to come before the new row is added, which would otherwise be removed as well.
  takeToken(world, device.token)
  return reply('pushDevices', world.pushDevices.add({ userId: user.id, ...device }))
})

signedIn.put('devices/:id', ({ world, user, params, attributes }) => {
  const device = world.pushDevices.get(params.id, { userId: user.id })
  const changes = readDevice(attributes)
  // The device itself is passed along, or keeping its token would delete it.
  takeToken(world, changes.token, device)
  return reply('pushDevices', world.pushDevices.update(device, changes))
})

signedIn.delete('devices/:id', ({ world, user, params }) => {
  world.pushDevices.remove(world.pushDevices.get(params.id, { userId: user.id }))
})
