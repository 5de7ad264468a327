// A short row of what others have sent lately. A tile opens the file, its sender the thread.
import { type CSSProperties, type ReactNode, useState } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { firstOf } from '../../thread/people/names.ts';
import { Face } from './cover.tsx';
import './phone-recent.css';
import type { RecentFile } from './recent-files.ts';

/**
 * The import sits in a function, so loading the row doesn't by itself load the peek and what it
 * needs.
 */
const RecentPeek = lazyNamed(() => import('./recent-peek.tsx'), 'RecentPeek');

export interface PhoneRecentProps {
  files: readonly RecentFile[];
  t: Translate;
  host: TeammateHost;
  onOpenThread(entry: RecentFile): void;
  /**
   * Has to report a failure by rejecting: the peek puts its `catch` on the returned promise and
   * tells the person from there.
   */
  onSave(file: ReceivedFile): Promise<unknown>;
  say(text: string): void;
}

/**
 * A click on a tile only stores which entry to peek at. The peek then finds out whether the page,
 * the system or the thread shows it, and answers through `onClose` or `onFallback`. The sender's
 * button goes straight to the thread.
 */
export function PhoneRecent2({ files, t, host, onOpenThread, onSave, say }: PhoneRecentProps): ReactNode {
  // Holds the entry itself and not its place in the list, so a newer file that arrives meanwhile
  // doesn't change what is open.
  const [peek, setPeek] = useState<{ entry: RecentFile; origin: Element } | null>(null);
  // Stands after the hook, because React needs the same hooks to run in each render, with files or
  // without.
  if (files.length === 0) return null;
  const close = (): void => setPeek(null);
  return (
    <section className="tr-recent" data-testid="teammate-phone-recent" aria-label={t('teammatePhone.recent')}>
      <h3>{t('teammatePhone.recent')}</h3>
      <ul>
        {files.map((entry, at) => {
          // Both labels name the file and the sender's first name, so that tiles can be told apart
          // without seeing them.
          const words = { name: entry.name, person: firstOf(entry.fromName) };
          return (
            <li key={entry.deliveryId} style={{ '--at': at } as CSSProperties}>
              <div className="tr-tile">
                <Face entry={entry} host={host} />
                <button
                  type="button"
                  data-testid="teammate-phone-recent-tile"
                  aria-haspopup="dialog"
                  aria-label={t('teammatePhone.recentLook', words)}
                  onClick={({ currentTarget }) => setPeek({ entry, origin: currentTarget.parentElement! })}
                >
                  <span dir="auto">{entry.name}</span>
                </button>
              </div>
              <button
                type="button"
                data-testid="teammate-phone-recent-from"
                aria-label={t('teammatePhone.recentOpen', words)}
                onClick={() => onOpenThread(entry)}
              >
                {t('teammatePhone.recentFrom', { name: words.person })}
              </button>
            </li>
          );
        })}
      </ul>
      {peek && (
        <RecentPeek
          {...peek}
          {...{ t, host, onSave, say }}
          onClose={close}
          onFallback={() => {
            // `peek` is the value of this render, so its entry can still be read after `close` has
            // asked for null.
            close();
            onOpenThread(peek.entry);
          }}
        />
      )}
    </section>
  );
}
