// The overlays that are open over the screen. Opening one adds a history entry with its fragment, so that Back closes
// it; an overlay without a fragment is closed by its own means only.
import { leaveOverPlace, pushOverPlace } from '../address/address-bar.ts';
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

export type OverlayName = keyof typeof OVERLAY_FRAGMENTS;

/** What each open overlay is about, by its name. The one opened last stands last. */
export const openOverlays = createStore<ReadonlyMap<string, unknown>>(new Map());

export function openOverlay(name: string, about: unknown = null): void {
  const isOpen = openOverlays.get().has(name);
  openOverlays.update((open) => new Map([...open].filter(([other]) => other !== name)).set(name, about));
  const fragment = fragmentOf(name);
  if (fragment && !isOpen) pushOverPlace(`${location.pathname}${location.search}#${fragment}`);
}

export function closeOverlay(name: string): void {
  if (!openOverlays.get().has(name)) return;
  openOverlays.update((open) => new Map([...open].filter(([other]) => other !== name)));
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
  const left = leftOverlays().at(-1);
  if (!left || !unsaved) return true;
  // Back was pressed once more, over the question.
  if (isAsking) return false;
  const address = `${location.pathname}${location.search}#${fragmentOf(left)}`;
  isAsking = true;
  const isGiven = await unsaved().finally(() => {
    isAsking = false;
  });
  if (!isGiven) pushOverPlace(address);
  return isGiven;
}

let unsaved: (() => Promise<boolean>) | null = null;
let isAsking = false;

/** Closes every overlay whose fragment the address no longer has. For the moment when the person moved through the history. */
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
  return [...openOverlays.get().keys()].filter((name) => ![undefined, fragment].includes(fragmentOf(name)));
}

/** The address names the overlay that was opened last, or none. */
function showFragment(): void {
  const name = [...openOverlays.get().keys()].findLast(fragmentOf);
  const fragment = name ? `#${fragmentOf(name)}` : '';
  if (location.hash !== fragment) leaveOverPlace(location.pathname + location.search + fragment);
}

/** The settings have a parameter of their own, and a fragment only on a history entry that was made for them. */
function fragmentOf(name: string): string | undefined {
  if (name === 'settings') return history.state?.lumivexSettings ? name : undefined;
  return (OVERLAY_FRAGMENTS as Record<string, string>)[name];
}
