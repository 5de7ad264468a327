// Names of what analytics keeps in the browser between pages.

/** The runtime-error beacon reads it too. */
export const ANON_ID_KEY = 'veskarune_anon_id';

export const VISIT_KEYS = {
  id: 'lx_visit_id',
  startedAt: 'lx_visit_started',
  activeAt: 'lx_visit_active',
  context: 'lx_visit_context',
  signedUpAt: 'lx_signed_up',
  /** The start of this visit, until the service has it. */
  pendingStart: 'lx_visit_start',
} as const;

/** These outlast a sign-out, and belong to the anonymous visitor that they begin with. */
export const VISIT_COUNT_KEY = 'lx_visit_count';
export const FEATURES_SEEN_KEY = 'lx_features_seen';
