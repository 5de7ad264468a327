// The settings that a build is made with, read here and nowhere else.

const env: Record<string, string | undefined> = import.meta.env ?? {};

/** Where the hosted service answers. The desktop program forwards requests, so there it is the page's own origin. */
export const API_ORIGIN: string =
  env.VITE_API_ORIGIN ?? (typeof location === 'undefined' ? '' : location.origin);

/** The domain below which published pages live. */
export const SITES_DOMAIN: string = env.VITE_SITES_DOMAIN ?? '';

/** Where a developer's browser finds the sync socket, when that isn't the hosted service's. */
export const SYNC_ADDRESS: string = env.VITE_SYNC_ADDRESS ?? '';

/** The account of the Google Ads tag. Without one, no tag is loaded: written out, the build leaves its code away. */
export const ADS_TAG_ID: string = import.meta.env?.VITE_ADS_TAG_ID ?? '';

/** Where people can write who can't send a report. */
export const SUPPORT: string = env.VITE_SUPPORT_EMAIL ?? '';

/** The public web-font service that answers `/css2`. */
export const FONT_SERVICE: string = env.VITE_FONT_SERVICE ?? 'https://fonts.googleapis.com';
