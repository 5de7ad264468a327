// Screens whose code is fetched when they are first drawn. They don't suspend: React lets a third of a second pass between
// any two things that people had to wait for, and a screen inside a screen would keep them waiting again and again.
import {
  type ComponentProps,
  type ComponentType,
  createElement,
  type ReactNode,
  useSyncExternalStore,
} from 'react';
import { recoverIfChunkError } from '../boot/deploy-resilience.ts';
import { showToast } from '../kit/notices/notices.ts';
import { translateStandalone } from '../words/translate.ts';

const loaders = new WeakMap<object, () => Promise<void>>();
const coming = new Set<Promise<void>>();

/** Of each screen that is drawn and isn't here yet: settles when it is. */
export const comingScreens: ReadonlySet<Promise<void>> = coming;

/** For a press that is done in a moment, and may lead to a screen. */
export function pressSoon(press: () => void): void {
  const pressed = new Promise<void>((done) => {
    setTimeout(() => {
      coming.delete(pressed);
      done();
      press();
    });
  });
  coming.add(pressed);
}

/** For what has to be done before a screen can come. What is typed meanwhile is meant for that. */
export function leadToScreen<T>(work: Promise<T>): Promise<T> {
  const done = work.then(
    () => void coming.delete(done),
    () => void coming.delete(done),
  );
  coming.add(done);
  return work;
}

/** The component of that name, from a module of the app. `Waiting`, or nothing, stands in its place until it is here. */
// biome-ignore lint/suspicious/noExplicitAny: a screen may take whatever it likes; its users still see what that is.
export function lazyNamed<Name extends string, Screen extends ComponentType<any>>(
  load: () => Promise<Record<Name, Screen>>,
  name: Name,
  Waiting?: ComponentType,
): (props: ComponentProps<Screen>) => ReactNode {
  let state: { Screen: Screen } | { error: unknown } | null = null;
  let isComing = false;
  const places = new Set<() => void>();
  const become = (next: typeof state) => {
    state = next;
    for (const draw of places) draw();
  };
  const take = (module: Record<Name, Screen> | undefined) => {
    // The code was of an older build: the page is about to load itself anew, and shows what it has until then.
    if (module) become({ Screen: module[name] });
  };
  const lose = (error: unknown) => {
    // While other code is fetched ahead, nothing has been done about it yet. The page stays as it is where unsaved work does.
    if (!recoverIfChunkError((error as Error | null)?.message, 'lazy')) become({ error });
  };
  const read = () => {
    if (!state && !isComing) {
      isComing = true;
      const fetched = loadWhenOnline(load)
        .then(take, lose)
        .finally(() => coming.delete(fetched));
      coming.add(fetched);
    }
    return state;
  };
  const follow = (draw: () => void) => {
    places.add(draw);
    return () => places.delete(draw);
  };
  const Lazy = (props: ComponentProps<Screen>) => {
    const now = useSyncExternalStore(follow, read);
    if (!now) return Waiting ? createElement(Waiting) : null;
    if ('error' in now) throw now.error;
    return createElement(now.Screen, props);
  };
  loaders.set(Lazy, async () => take(await load()));
  return Lazy;
}

/** Fetches a screen's code before it is drawn. Rejects when it can't be had. */
export async function loadScreen(screen: object): Promise<void> {
  await loaders.get(screen)?.();
}

/** A connection that is gone for a while takes nothing down. Undefined when the page is about to load itself anew. */
export async function loadWhenOnline<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load();
  } catch (error) {
    if (navigator.onLine !== false) throw error;
    // Whoever has just pressed something would wait for nothing.
    if (navigator.userActivation?.isActive)
      showToast(translateStandalone('connection.comesLater'), { kind: 'info' });
    await new Promise((resolve) => window.addEventListener('online', resolve, { once: true }));
    return load();
  }
}
