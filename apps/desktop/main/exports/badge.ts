// The line at the foot of an exported file that says what made it, for exports that ask for one.

/** Stands before the product's name. */
export const EXPORT_BADGE_PREFIX = 'Made with ';
export const EXPORT_BADGE_BRAND = 'Lumivex';
export const EXPORT_BADGE_URL = 'https://lumivex.example/';
export const EXPORT_BADGE_TEXT = EXPORT_BADGE_PREFIX + EXPORT_BADGE_BRAND;
