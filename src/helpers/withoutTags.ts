const tag = /<\/?[a-z][a-z0-9-]*(\s+[a-z][\w:-]*\s*=\s*("[^"]*"|'[^']*'|[^\s"'<>]+))*\s*\/?>/gi

/** What was typed or pasted, less whole tags: "use x<y na fórmula" stays as it is. */
export const withoutTags = (text: string) => text.replace(tag, '')
