// What the public feed leaves in the tab for the application: it outlasts a sign-in on the way.

/** The request that was typed there. */
export const PENDING_PROMPT_KEY = 'qz_pending_ai_prompt';
/** The ids of the materials that belong to it, as a JSON list. */
export const PENDING_MATERIALS_KEY = 'qz_pending_material_ids';
/** What it is to become, where a chip of the feed has said so. */
export const PENDING_KIND_KEY = 'qz_pending_kind';
/** The site to make one's own. */
export const PENDING_SITE_KEY = 'qz_pending_clone_slug';

/** Where the application takes up a request that waits. */
export const PROMPT_ADDRESS = '/app?onboarding=AI-prompt&step=workspace-confirmation';
/** The same for one that was typed in the application: whoever leaves the questions about it stays there. */
export const APP_PROMPT_ADDRESS = '/app?onboarding=AI-prompt&from=app';

export interface PendingRequest {
  prompt: string;
  /** "video", or another format of `KIND_NAMES`; null leaves it to the words. */
  kind: string | null;
  materialIds: readonly string[];
}

/** For whoever goes on at one of these addresses. Never fails: without room in the tab, the composer opens there without the words. */
export function parkPendingRequest({ prompt, kind, materialIds }: PendingRequest): void {
  try {
    sessionStorage.setItem(PENDING_PROMPT_KEY, prompt);
  } catch {
    return;
  }
  parkPendingKind(kind);
  parkPendingMaterials(materialIds);
}

/** Keeps the materials for the request that waits. Those of an earlier request aren't this one's. */
export function parkPendingMaterials(ids: readonly string[]): void {
  try {
    if (ids.length === 0) sessionStorage.removeItem(PENDING_MATERIALS_KEY);
    else sessionStorage.setItem(PENDING_MATERIALS_KEY, JSON.stringify(ids));
  } catch {
    // The words alone go on.
  }
}

/** Keeps the kind for the request that waits; null keeps none. */
export function parkPendingKind(kind: string | null): void {
  try {
    if (kind) sessionStorage.setItem(PENDING_KIND_KEY, kind);
    else sessionStorage.removeItem(PENDING_KIND_KEY);
  } catch {
    // The words themselves say it, too.
  }
}

/** Each is there for one reading. */
export function takeFromFeed(key: string): string | null {
  try {
    const value = sessionStorage.getItem(key);
    sessionStorage.removeItem(key);
    return value;
  } catch {
    return null;
  }
}

export function hasPendingSite(): boolean {
  try {
    return Boolean(sessionStorage.getItem(PENDING_SITE_KEY));
  } catch {
    return false;
  }
}
