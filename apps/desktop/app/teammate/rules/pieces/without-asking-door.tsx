// Leads to the sheet of what goes without asking, and says how much that is.
import { type ReactNode, useEffect } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { withoutAskingCount } from '../lines/groups.ts';
import { sheetHosts, withoutAskingSheet } from '../sheet/sheet-store.ts';
import { counted } from '../words/word-pieces.ts';
import { folderGrantsStore } from './folder-grants-store.ts';
import { useRememberState } from './follow-rules.ts';
import { RememberStyle } from './remember-style.tsx';

export interface WithoutAskingDoorProps {
  t: Translate;
  focus?: string | null;
  onOpen?: () => void;
  /** Also while nothing goes without asking. */
  always?: boolean;
  /** Asked for the folders as long as nobody has read them. */
  folders?: () => Promise<unknown>;
}

const log = createLogger('teammate');

export function WithoutAskingDoor(props: WithoutAskingDoorProps): ReactNode {
  const { t, focus = null, onOpen, always = false, folders } = props;
  const { locale } = useTranslation();
  const { rules, available } = useRememberState();
  const switches = useStore(folderGrantsStore);
  const canOpen = useStore(sheetHosts) > 0 || onOpen !== undefined;
  const isUnread = switches === null && folders !== undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are read once.
  useEffect(() => {
    if (!isUnread) return;
    let isHere = true;
    folders!().then(
      (list) => isHere && folderGrantsStore.set(list),
      (error) => log.warn('[grant] folders not read for the door', { name: Object(error).name }),
    );
    return () => {
      isHere = false;
    };
  }, [isUnread]);
  const words = doorLine(t, locale, withoutAskingCount(rules, switches ?? 0), always && available);
  return (
    canOpen &&
    words && (
      <>
        <RememberStyle />
        <button
          type="button"
          className="ru-door"
          data-testid="without-asking-door"
          onClick={onOpen ?? (() => withoutAskingSheet.open(focus))}
        >
          {words} <span aria-hidden="true">›</span>
        </button>
      </>
    )
  );
}

/** Null where there is nothing to lead to. */
function doorLine(t: Translate, locale: string, count: number, isAlways: boolean): string | null {
  if (count > 0) return counted({ t, locale }, 'teammate.remember.door.some', count);
  return isAlways ? t('teammate.remember.door.none') : null;
}
