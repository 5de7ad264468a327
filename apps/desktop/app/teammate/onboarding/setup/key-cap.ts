// The key that shows the search from anywhere, as it stands on the keyboard.
import { useEffect, useState } from 'react';
import { capsText, shortcutCaps } from '../../settings/shortcuts/shortcut-caps.ts';

/** "⌘" until the computer's program says otherwise. */
export function useSummonKeyCap(): string {
  const [cap, setCap] = useState('⌘');
  useEffect(() => {
    let isShown = true;
    Promise.resolve(window.lxTeammateSummon?.state?.()).then(
      (told) => {
        const { key, os } = Object(told) as { key?: unknown; os?: unknown };
        if (isShown && typeof key === 'string' && key) setCap(keyCap(key, os !== 'win'));
      },
      () => {
        // It keeps the usual one.
      },
    );
    return () => {
      isShown = false;
    };
  }, []);
  return cap;
}

function keyCap(key: string, isMac: boolean): string {
  return capsText(shortcutCaps(SINGLE[key] ?? key, isMac), isMac);
}

/** Keys that are pressed twice have names of their own. */
const SINGLE: Partial<Record<string, string>> = { cmd: 'Command', ctrl: 'Control', alt: 'Alt', shift: 'Shift' };
