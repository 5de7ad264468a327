// The settings of the teammate's quiet mark, which the computer's own program keeps.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { MenubarPrefs } from '#shared/teammate/records/menubar.ts';
import { storedTexts } from '../../../core/host/device-storage.ts';
import { session } from '../../../core/session/session.ts';
import { createStore } from '../../../core/store.ts';

export interface MenubarPrefsHolder {
  /** Null without such a program, and until it has answered. */
  p: MenubarPrefs | null;
  /** Shown at once, and taken back when it is refused: then the answer is undefined. */
  set(patch: Partial<MenubarPrefs>): Promise<MenubarPrefs | undefined>;
}

/** The system may have told the program something else while its window was away. */
const AGAIN_MS = 900;

const NOTICES_KEY = 'lx.teammateNotices';

/** Who wants notifications, as far as this browser knows: that alone needn't start the computer's program. */
export const noticesWantedBy = createStore<readonly string[]>(storedTexts(NOTICES_KEY));

function noteNotices({ notify }: MenubarPrefs): void {
  const { user } = session.get();
  if (!user || noticesWantedBy.get().includes(user.id) === notify) return;
  // Others who sign in here have their own say.
  const others = storedTexts(NOTICES_KEY).filter((id) => id !== user.id);
  const ids = notify ? [...others, user.id] : others;
  noticesWantedBy.set(ids);
  try {
    if (ids.length) localStorage.setItem(NOTICES_KEY, JSON.stringify(ids));
    else localStorage.removeItem(NOTICES_KEY);
  } catch {
    // It holds for this page.
  }
}

/** All screens that show them hear of a change. */
const hearers = new Set<(prefs: MenubarPrefs) => void>();

export function useMenubarPrefs(invoke: TeammateW3['invoke'] | undefined): MenubarPrefsHolder {
  const [p, setPrefs] = useState<MenubarPrefs | null>(null);
  const latest = useRef(p);
  const show = useCallback((next: MenubarPrefs) => {
    latest.current = next;
    setPrefs(next);
    noteNotices(next);
  }, []);

  useEffect(() => {
    if (!invoke) return;
    let isShown = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const read = async (): Promise<void> => {
      const answer = await invoke('w3:menubar:prefs', null).catch(() => null);
      if (isShown && answer) show(answer as MenubarPrefs);
    };
    const onFocus = (): void => {
      void read();
      clearTimeout(timer);
      timer = setTimeout(() => void read(), AGAIN_MS);
    };
    void read();
    hearers.add(show);
    window.addEventListener('focus', onFocus);
    return () => {
      isShown = false;
      hearers.delete(show);
      clearTimeout(timer);
      window.removeEventListener('focus', onFocus);
    };
  }, [invoke, show]);

  const set = useCallback<MenubarPrefsHolder['set']>(
    async (patch) => {
      const before = latest.current;
      if (!invoke || !before) return undefined;
      show({ ...before, ...patch });
      try {
        const answer =
          patch.login === undefined
            ? await invoke('w3:menubar:prefs-set', patch)
            : await invoke('w3:menubar:login-set', { on: patch.login });
        for (const hear of [...hearers]) hear(answer as MenubarPrefs);
        return answer as MenubarPrefs;
      } catch {
        // What was changed meanwhile stays.
        const fields = Object.keys(patch).map((name) => [name, before[name]]);
        show({ ...latest.current!, ...Object.fromEntries(fields) });
        return undefined;
      }
    },
    [invoke, show],
  );
  return { p, set };
}

const call: TeammateW3['invoke'] = (channel, argument) => window.teammateW3!.invoke(channel, argument);

/** Fails when the computer doesn't take it. */
export async function setStartsAtLogin(on: boolean): Promise<void> {
  await call('w3:menubar:login-set', { on });
}

/** The way to that program, where there is one. */
export function invokeHere(): TeammateW3['invoke'] | undefined {
  return window.teammateW3 && call;
}
