// The settings that a build is made with, read here and nowhere else.

const env: Record<string, string | undefined> = import.meta.env ?? {};

/** Where the hosted service answers. The desktop program forwards requests, so there it is the page's own origin. */
export const API_ORIGIN: string =
  env.VITE_API_ORIGIN ?? (typeof location === 'undefined' ? '' : location.origin);

/** The domain below which published pages live. */
export const SITES_DOMAIN: string = env.VITE_SITES_DOMAIN ?? '';
