// Screens whose code is fetched when they are first drawn.
import { type ComponentType, type LazyExoticComponent, lazy } from 'react';

const loaders = new WeakMap<object, () => Promise<unknown>>();

/** The component of that name, from a module of the app. The surrounding fallback shows until it is here. */
// biome-ignore lint/suspicious/noExplicitAny: a screen may take whatever it likes; its users still see what that is.
export function lazyNamed<Name extends string, Screen extends ComponentType<any>>(
  load: () => Promise<Record<Name, Screen>>,
  name: Name,
): LazyExoticComponent<Screen> {
  const screen = lazy(async () => {
    const module = await loadWhenOnline(load);
    // The code was of an older build: the page is about to load itself anew, and shows what it has until then.
    return module ? { default: module[name] } : new Promise<never>(() => {});
  });
  loaders.set(screen, load);
  return screen;
}

/** Fetches a screen's code before it is drawn. Rejects when it can't be had. */
export async function loadScreen(screen: object): Promise<void> {
  await loaders.get(screen)?.();
}

/** A connection that is gone for a while takes no screen down. */
async function loadWhenOnline<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load();
  } catch (error) {
    if (navigator.onLine !== false) throw error;
    await new Promise((resolve) => window.addEventListener('online', resolve, { once: true }));
    return load();
  }
}
