// What can be done when the right file isn't in the list.
import { Fragment, type ReactNode } from 'react';
import type { ThreadEnv } from '../../thread-env.ts';
import type { LookAgain } from './dock-props.ts';

export interface NotHereLineProps {
  env: Pick<ThreadEnv, 't' | 'narrow'>;
  again: LookAgain;
  /** There is no file that could be the wrong one. */
  isEmpty?: boolean;
  isBusy: boolean;
  /** Opens the field for other words. */
  onWords(): void;
  /** Where several files can be ticked. */
  onMany?: () => void;
  /** Looks in another place; without it, one more folder is shared. */
  onElsewhere?: () => void;
  /** Where no button beside it says so. */
  onNotHere?: () => void;
}

export function NotHereLine({
  env: { t, narrow },
  again,
  isEmpty,
  isBusy,
  onWords,
  onMany,
  onElsewhere,
  onNotHere,
}: NotHereLineProps): ReactNode {
  const { available, busy, phase, canShareFolder } = again;
  const isLooking = busy || phase === 'looking';
  const elsewhere = onElsewhere ?? (canShareFolder && !narrow ? again.shareFolder : undefined);
  const items: Item[] = [];
  if (available) {
    items.push({ key: 'look', run: () => void again.lookAgain(), isOff: isLooking });
    items.push({ key: 'words', run: onWords });
  }
  if (onMany) items.push({ key: 'many', run: onMany });
  if (elsewhere) {
    const key = onElsewhere ? 'elsewhere' : 'share';
    items.push({ key, run: () => void elsewhere(), testId: 'teammate-unshared-folder' });
  }
  if (onNotHere) items.push({ key: 'notHere', run: onNotHere });
  if (!items.length) return null;
  return (
    <p className="tt-nothere">
      {!isEmpty && <span>{t('teammate.thread.notHereQ')} </span>}
      {items.map(({ key, run, isOff, testId }, at) => (
        <Fragment key={key}>
          {at > 0 && <span aria-hidden="true"> · </span>}
          <button
            type="button"
            className="tt-link"
            data-item={key}
            data-testid={testId}
            disabled={isBusy || isOff}
            onClick={run}
          >
            {t(LABELS[key])}
          </button>
        </Fragment>
      ))}
    </p>
  );
}

interface Item {
  key: keyof typeof LABELS;
  run(): void;
  isOff?: boolean;
  testId?: string;
}

const LABELS = {
  look: 'teammate.thread.menu.look',
  words: 'teammate.thread.menu.words',
  many: 'teammate.thread.menu.many',
  elsewhere: 'teammate.thread.lookElsewhere',
  share: 'teammate.thread.shareAnother',
  notHere: 'teammate.thread.menu.notHere',
} as const;
