/** The colour of a bar as that of a text on a dark ground. */
export const readable = (color: string) => `color-mix(in srgb, ${color} 60%, white)`
