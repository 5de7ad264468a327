// News about the signed-in person that several parts of the app follow: their workspaces have other addresses, or they
// have another name.
import { useEffect, useRef, useState } from 'react';
import { createLogger } from '../log/logger.ts';
import { AUTH_CHANGED_EVENT, sendWindowEvent } from '../window-events.ts';

/** The slug of a workspace is the first segment of every path in it. */
export interface SlugRename {
  oldSlug: string;
  newSlug: string;
}

/** The detail is a list of `SlugRename`. */
export const SLUG_RENAMED_EVENT = 'lx:slug-renamed';
/** The detail is the new name. */
export const DISPLAY_NAME_CHANGED_EVENT = 'lx:display-name-changed';

const log = createLogger('account');

/** Takes what the service answered; whatever is no rename is left out. */
export function announceSlugRenames(renames: unknown): void {
  const real = Array.isArray(renames) ? renames.filter(isRename) : [];
  if (real.length === 0) return;
  sendWindowEvent(SLUG_RENAMED_EVENT, real);
  sendWindowEvent(AUTH_CHANGED_EVENT);
}

/** The path, also once its workspace has another address. */
export function usePathNow(path: string): string {
  const [renames, setRenames] = useState<SlugRename[]>([]);
  useWindowNews(SLUG_RENAMED_EVENT, (more: SlugRename[]) => setRenames((known) => [...known, ...more]));
  return renames.reduce((now, { oldSlug, newSlug }) => {
    const [slug, ...rest] = now.split('/');
    return slug === oldSlug ? [newSlug, ...rest].join('/') : now;
  }, path);
}

export function announceDisplayName(name: string): void {
  sendWindowEvent(DISPLAY_NAME_CHANGED_EVENT, name);
}

/** Moves the open file to its new address, and then reads the workspaces again. */
export function useSlugRenameRepoint(deps: {
  repointOpenFile(renames: SlugRename[]): void;
  refreshWorkspaces(): void;
}): void {
  useWindowNews(SLUG_RENAMED_EVENT, (renames: SlugRename[] | undefined) => {
    if (!Array.isArray(renames) || renames.length === 0) return;
    log.info('[slug-rename] repointing the open file', renames.length);
    deps.repointOpenFile(renames);
    deps.refreshWorkspaces();
  });
}

/** `setUser` takes a function of the person as they are known. */
export function useDisplayNameSync<User extends object>(
  setUser: (change: (user: User | null) => User | null) => void,
): void {
  useWindowNews(DISPLAY_NAME_CHANGED_EVENT, (name: string) => {
    log.info('[display-name] applying the new name to the signed-in person');
    setUser((user) => withDisplayName(user, name));
  });
}

export function withDisplayName<User extends object>(user: User | null, displayName: string): User | null {
  return user && { ...user, displayName };
}

type Slugged = { id?: string | null; slug?: string | null };

/** What has changed between two readings of the workspaces. */
export function slugRenamesBetween(known: readonly Slugged[], fresh: readonly Slugged[]): SlugRename[] {
  const slugs = new Map(fresh.flatMap(({ id, slug }) => (id && slug ? [[id, slug] as const] : [])));
  return known.flatMap(({ id, slug }) => {
    const newSlug = id && slugs.get(id);
    return slug && newSlug && newSlug !== slug ? [{ oldSlug: slug, newSlug }] : [];
  });
}

function isRename(value: unknown): value is SlugRename {
  const { oldSlug, newSlug } = (value ?? {}) as Partial<SlugRename>;
  return typeof oldSlug === 'string' && typeof newSlug === 'string' && oldSlug !== newSlug;
}

/** Hears with the latest callback as long as the component is there. */
function useWindowNews<Detail>(name: string, hear: (detail: Detail) => void): void {
  const latest = useRef(hear);
  latest.current = hear;
  useEffect(() => {
    const listen = (event: Event) => latest.current((event as CustomEvent<Detail>).detail);
    window.addEventListener(name, listen);
    return () => window.removeEventListener(name, listen);
  }, [name]);
}
