/** By these a server knows who asks; which of them it wants is told by its kind. */
export const known = ['Authorization?', 'X-Emby-Authorization?'] as const;
export const withToken = [...known, 'x-emby-token?'] as const;
