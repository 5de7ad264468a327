// Says how many permissions are still open, below the list of threads, and leads to them.
import { Key } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import '../../summon/panel/entries.css';
import type { Translate } from '../../../core/words/translate.ts';
import { quietCount } from '../steps/allow/permissions.ts';
import { type PermBridge, permBridge } from './perm-bridge.ts';

/**
 * The sheet is reached through a dynamic import, so loading the rail doesn't by itself evaluate
 * the sheet's module.
 */
const PermissionsSheet = lazyNamed(() => import('./permissions-sheet.tsx'), 'PermissionsSheet');

export interface PermissionsRailProps {
  t: Translate;
  /** The first run has asked for them. */
  ready: boolean;
  bridge?: PermBridge;
}

/**
 * The default bridge is one constant of its module. A `bridge` built anew on each render would
 * change `read` and with it run the effect again every time.
 */
export function PermissionsRail({ t, ready, bridge = permBridge }: PermissionsRailProps): ReactNode {
  const [count, setCount] = useState(0);
  const [isOpen, setOpen] = useState(false);
  const read = useCallback(async (): Promise<void> => {
    const state = await bridge.state();
    // A state that can't be read counts as 0, so the door hides rather than show a number that may
    // be out of date.
    setCount(state ? quietCount(state.platform, state.statuses, 'later', state.memory) : 0);
  }, [bridge]);
  useEffect(() => {
    // Without a program to ask, the count stays at its initial 0 and no listener is added.
    if (!ready || !bridge.available()) return;
    void read();
    // They may have been in the system's settings.
    window.addEventListener('focus', read);
    return () => window.removeEventListener('focus', read);
  }, [ready, bridge, read]);
  // An open sheet keeps the rail rendered at a count of 0. Otherwise allowing the last permission
  // would tear the sheet away from under the person.
  if (!ready || (count === 0 && !isOpen)) return null;
  return (
    <>
      {count > 0 && (
        <button
          type="button"
          className="sm-entry"
          aria-haspopup="dialog"
          data-testid="open-permissions"
          onClick={() => setOpen(true)}
        >
          <Key size={16} aria-hidden="true" />
          {count === 1 ? t('tmo.perm2.railOne') : t('tmo.perm2.rail', { n: count })}
        </button>
      )}
      {isOpen && (
        <PermissionsSheet
          t={t}
          bridge={bridge}
          onClose={() => {
            setOpen(false);
            // What was allowed within the sheet need not have brought a focus event, so the count
            // is taken again here.
            void read();
          }}
        />
      )}
    </>
  );
}
