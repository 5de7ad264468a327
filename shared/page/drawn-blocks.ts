// Blocks of a page that a script draws anew each time the page is shown: a gallery of sites, a booking card, live data.
// Pages are stored without these scripts; whoever serves a page links the ones that it needs. A script draws into the
// block's shadow root, so nothing drawn is ever saved, and asks the service only what everybody may know: its routes are
// the same on a published site and in a document frame.

export interface DrawnBlock {
  /** Finds the block in an opening tag. */
  mark: RegExp;
  /** Part of the mark, in every such tag. */
  hint: string;
  /** The id of the element that loads the script. */
  scriptId: string;
  script: string;
}

export const DRAWN_BLOCKS = {
  gallery: {
    mark: /\sdata-lumivex-card\s*=\s*["']?gallery\b/i,
    hint: 'data-lumivex-card',
    scriptId: '__lumivex_gallery_script',
    script: '/static/lx-gallery.js',
  },
  booking: {
    mark: /\sdata-lumivex-(?:card\s*=\s*["']?booking\b|booking-id\s*=)/i,
    hint: 'data-lumivex-',
    scriptId: '__lumivex_booking_script',
    script: '/static/profile-card-booking.js',
  },
  liveData: {
    mark: /\sdata-veskarune-live-data\s*=/i,
    hint: 'data-veskarune-live-data',
    scriptId: '__lumivex_live_data_script',
    script: '/static/lx-live-data.js',
  },
} as const satisfies Record<string, DrawnBlock>;

export type DrawnBlockKind = keyof typeof DRAWN_BLOCKS;

/** Below "/api/v1". Nobody signs in for these, and their answers are the same for everybody. */
export const BLOCK_ROUTES = {
  /** With the source's id, and its parameters as the query. */
  liveData: '/live-data',
  /** With the workspace's slug. */
  gallery: '/site-gallery',
  /** With the public id of a booking dataset, and what is below it. */
  booking: '/booking-cards',
} as const satisfies Record<DrawnBlockKind, string>;

/** Whether a request is one that the scripts of blocks send. `path` is what follows "/api/v1", still encoded. */
export function isBlockRequest(method: string, path: string): boolean {
  const [, family = '', ...below] = path.split('/');
  const isRead = method === 'GET' || method === 'HEAD';
  const isBooking = `/${family}` === BLOCK_ROUTES.booking;
  if (!isBooking && !(isRead && Object.values<string>(BLOCK_ROUTES).includes(`/${family}`))) return false;
  if (!isRead && method !== 'POST') return false;
  return below.length > 0 && below.every(isPlainName);
}

/** One that can't mean another place to whoever reads the path. An encoded slash is part of a name. */
function isPlainName(encoded: string): boolean {
  try {
    return !/[\\\0]|(?:^|\/)(?:\.{0,2})(?:\/|$)/.test(decodeURIComponent(encoded));
  } catch {
    return false;
  }
}
