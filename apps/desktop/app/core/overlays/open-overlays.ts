// The overlays that are open over the screen. Opening one adds a history entry with its fragment or parameter, so that
// Back closes it; an overlay that the address doesn't name is closed by its own means only.
import {
  addressQuery,
  editQuery,
  leaveOverPlace,
  pushOverPlace,
  returnOverPlace,
} from '../address/address-bar.ts';
import { createStore } from '../store.ts';

/** The fragments of the overlays that have one. */
export const OVERLAY_FRAGMENTS = {
  versionHistory: 'version-history',
  share: 'share',
  shareFolder: 'share-folder',
  copy: 'copy',
  createSnapshot: 'create-snapshot',
  quickOpen: 'quick-open',
  templates: 'templates',
  newItem: 'new-item',
  aiFolder: 'ask-vyr',
  publish: 'publish',
  publishWorkspaceRoot: 'publish-workspace-root',
  sharePublished: 'share-published',
  upload: 'upload',
  mediaGallery: 'media-gallery',
  createWorkspace: 'create-workspace',
  githubRepoPicker: 'github-repo-picker',
  githubCommit: 'github-commit',
  githubPull: 'github-pull',
  phoneCopies: 'private-copies',
} as const;

/** The overlays with a parameter of their own name, and what it holds until they say more there. */
const OVERLAY_PARAMS = { settings: 'profile', wsSettings: 'general', responses: '1' };

/** What each open overlay is about, by its name. The one opened last stands last. */
export const openOverlays = createStore<ReadonlyMap<string, unknown>>(new Map());

export function openOverlay(name: string, about: unknown = null): void {
  const isOpen = openOverlays.get().has(name);
  openOverlays.update((open) => new Map([...open].filter(([other]) => other !== name)).set(name, about));
  if (isOpen) return;
  const fragment = fragmentOf(name);
  if (fragment) pushOverPlace(`${location.pathname}${location.search}#${fragment}`);
  else if (hasParam(name)) showParam(name);
}

export function closeOverlay(name: string): void {
  if (!openOverlays.get().has(name)) return;
  openOverlays.update((open) => new Map([...open].filter(([other]) => other !== name)));
  if (hasParam(name)) editQuery((params) => take(params, name), undefined, leaveOverPlace);
  showFragment();
}

/**
 * `question` answers whether an overlay may close with what isn't saved in it. Nothing is asked any more once the function
 * is called that this answers.
 */
export function askBeforeClosing(question: () => Promise<boolean>): () => void {
  unsaved = question;
  return () => {
    if (unsaved === question) unsaved = null;
  };
}

/** For the moment before `closeLeftOverlays`. False when the person stays in the overlay: the address names it again. */
export async function mayCloseLeftOverlays(): Promise<boolean> {
  if (leftOverlays().length === 0 || !unsaved) return true;
  // Back was pressed once more, over the question.
  if (isAsking) return false;
  isAsking = true;
  const isGiven = await unsaved().finally(() => {
    isAsking = false;
  });
  if (!isGiven) returnOverPlace();
  return isGiven;
}

let unsaved: (() => Promise<boolean>) | null = null;
let isAsking = false;

/** Closes every overlay that the address no longer names. For the moment when the person moved through the history. */
export function closeLeftOverlays(): void {
  const fragment = location.hash.slice(1);
  const left = leftOverlays();
  if (left.length > 0) {
    openOverlays.update((open) => new Map([...open].filter(([name]) => !left.includes(name))));
  }
  // Forward has led to an overlay that is closed by now. Any other fragment is a section of the page.
  if (Object.values<string>(OVERLAY_FRAGMENTS).includes(fragment)) showFragment();
}

function leftOverlays(): string[] {
  const fragment = location.hash.slice(1);
  const params = addressQuery();
  return [...openOverlays.get().keys()].filter(
    (name) => ![undefined, fragment].includes(fragmentOf(name)) || (hasParam(name) && !params.has(name)),
  );
}

/** The address names the overlay that was opened last, or none. */
function showFragment(): void {
  const name = [...openOverlays.get().keys()].findLast(fragmentOf);
  const fragment = name ? `#${fragmentOf(name)}` : '';
  if (location.hash !== fragment) leaveOverPlace(location.pathname + location.search + fragment);
}

function hasParam(name: string): name is keyof typeof OVERLAY_PARAMS {
  return Object.hasOwn(OVERLAY_PARAMS, name);
}

/** Whoever comes by an address that names the overlay has its entry already. */
function showParam(name: keyof typeof OVERLAY_PARAMS): void {
  const add = (params: URLSearchParams): boolean => {
    const isNew = !params.has(name);
    params.set(name, params.get(name) ?? OVERLAY_PARAMS[name]);
    return isNew;
  };
  editQuery(add, undefined, pushOverPlace);
}

function take(params: URLSearchParams, name: string): boolean {
  const isThere = params.has(name);
  params.delete(name);
  return isThere;
}

/** The settings have a parameter of their own, and a fragment only on a history entry that was made for them. */
function fragmentOf(name: string): string | undefined {
  if (name === 'settings') return history.state?.lumivexSettings ? name : undefined;
  return (OVERLAY_FRAGMENTS as Record<string, string>)[name];
}
