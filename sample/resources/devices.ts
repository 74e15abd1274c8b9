import { reply, signedIn, textOf, type Resource, type Row } from '../kit'

interface PushDevice extends Row {
  userId: number
  token: string
  platform: string
  product: string
}

export const pushDevices: Resource<PushDevice> = { attributes: ['token', 'platform', 'product'] }

const readDevice = ({ token, platform, product }: Record<string, unknown>) => ({
  token: textOf(token),
  platform: textOf(platform),
  product: textOf(product),
})

signedIn.post('devices', ({ world, user, attributes }) =>
  reply('pushDevices', world.pushDevices.add({ userId: user.id, ...readDevice(attributes) })),
)

signedIn.put('devices/:id', ({ world, user, params, attributes }) => {
  const device = world.pushDevices.get(params.id, { userId: user.id })
  return reply('pushDevices', world.pushDevices.update(device, readDevice(attributes)))
})

signedIn.delete('devices/:id', ({ world, user, params }) => {
  world.pushDevices.remove(world.pushDevices.get(params.id, { userId: user.id }))
})
