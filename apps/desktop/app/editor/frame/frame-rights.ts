// What the frame of an open page may do. The start page has to say the same.

/** What a document may do; it may not take the whole window elsewhere. */
export const SANDBOX = [
  'allow-scripts',
  'allow-same-origin',
  'allow-forms',
  'allow-modals',
  'allow-popups',
  'allow-popups-to-escape-sandbox',
  'allow-downloads',
  'allow-presentation',
  'allow-pointer-lock',
].join(' ');
/**
 * Each page has an origin of its own, so only "*" gives it anything; the rest is for hosts that serve pages from the app's. Where
 * a browser knows the one about the focus, no script takes the keyboard from a field beside the page.
 */
const EVERYWHERE = [
  ...['autoplay', 'camera', 'clipboard-read', 'clipboard-write', 'fullscreen', 'web-share'].map(
    (name) => `${name} 'self'`,
  ),
  "focus-without-user-activation 'none'",
].join('; ');
/**
 * Once somebody has allowed the microphone, they have allowed it to the app and to every page in it. What others have written gets none, nor does
 * whatever such a page loads in its own place.
 */
export const FEATURES = { own: `${EVERYWHERE}; microphone *`, byOthers: `${EVERYWHERE}; microphone 'none'` };
