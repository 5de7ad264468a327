// What can be done with the picked photos: send them to somebody who waits for an answer, or make a link.
import { Link, SendHorizontal } from 'lucide-react';
import { type Dispatch, type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../../core/kit/menus/drive-menu.tsx';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useArmed } from '../../thread/docks/pieces/use-armed.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { PhoneHit } from '../native/photo-records.ts';
import { openPhotoLink } from '../pick/opening.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import type { PhotoSelection, SelectionEvent } from '../search/selection.ts';
import { type SendLine, sendPicks } from './send-picks.ts';
import { photoTargets, type SendTarget } from './send-targets.ts';

export interface PickBarProps {
  photos: PhonePhotos;
  /**
   * All hits, also those the cut keeps out of sight, because makeLink looks the picked ids up in
   * them.
   */
  hits: readonly PhoneHit[];
  selection: PhotoSelection;
  change: Dispatch<SelectionEvent>;
}

/**
 * The selection belongs to the parent and is changed only by events; this bar keeps just the line
 * about the last sending. That line outlives the selecting, so "sent" can still be read after the
 * picks are gone.
 */
export function PickBar({ photos, hits, selection: { on, ids }, change }: PickBarProps): ReactNode {
  const { t } = useTranslation();
  const targets = useStore(photoTargets);
  const menu = useDriveMenu();
  const [line, setLine] = useState<SendLine | null>(null);
  const isSending = line?.kind === 'sending';
  const isEmpty = ids.length === 0;
  // A press that was meant for the menu, or for somebody who has their answer meanwhile, sends nothing to who is left.
  const only = targets.length === 1 ? targets[0]!.id : '';
  // The key is the one person left, or empty when there are several or none. If two were waiting
  // and one drops out, the key changes from empty to the other's id. While isArmed is false,
  // choose does nothing.
  const isArmed = useArmed(only, only === '' || isEmpty);

  // The button that has sent them goes with the picks: the keyboard stays beside it.
  const toggle = useRef<HTMLButtonElement>(null);
  // Acts only when a sending has ended the selecting and the focus has dropped to the body with
  // the removed button. Focus that is already somewhere else is left there.
  useEffect(() => {
    if (!on && line?.kind === 'sent' && document.activeElement === document.body) toggle.current?.focus();
  }, [line, on]);

  const send = async (target: SendTarget): Promise<void> => {
    // The picks are given up only when sendPicks says they are gone; after a failure they stay for
    // another try. The event carries the ids that were sent, as they were at the press.
    if (await sendPicks(ids, photos, target, setLine)) change({ type: 'sent', ids });
  };
  const choose = (button: Element): void => {
    if (!isArmed) return;
    // A single person needs no menu. With several, each item keeps the target it was made from, so
    // a choice goes to the person named in it.
    if (only) return void send(targets[0]!);
    const items = targets.map((target) => ({
      id: target.id,
      label: target.name,
      hint: target.words,
      onSelect: () => void send(target),
    }));
    menu.openAt(items, { el: button, above: true }, t('teammatePhoneMedia.sendTo'));
  };
  const makeLink = (): void => {
    // Links need the whole hit and not just its id. The order is that of picking: ids 3, 1 give
    // photo 3 first. An id that is no longer among the hits adds nothing.
    const picked = ids.flatMap((id) => hits.find((hit) => hit.id === id) ?? []);
    // What draws the previews comes with the first link.
    void import('../pick/sources.ts').then(({ phoneSources }) => openPhotoLink(phoneSources(photos, picked)));
  };

  return (
    <>
      {on && (
        <span className="ph-count" role="status">
          {t(ids.length === 1 ? 'teammatePhoneMedia.picked_one' : 'teammatePhoneMedia.picked', {
            n: ids.length,
          })}
        </span>
      )}
      <Button
        ref={toggle}
        disabled={isSending}
        testId="phone-photos-select"
        onClick={() => {
          // Clears the old line with each press, so a new selection doesn't begin beneath the
          // outcome of the last. The button is off during a sending, so the picks can't be
          // cancelled halfway.
          setLine(null);
          change({ type: on ? 'clear' : 'start' });
        }}
      >
        {t(on ? 'common.cancel' : 'teammatePhoneMedia.select')}
      </Button>
      {on && (
        <span className="ph-go">
          <Button look="outline" disabled={isEmpty || isSending} testId="phone-photos-link" onClick={makeLink}>
            <Link size={16} aria-hidden="true" />
            {t('teammatePhoneMedia.link')}
          </Button>
          {targets.length > 0 && (
            <Button
              look="primary"
              busy={isSending}
              disabled={isEmpty}
              aria-disabled={!isArmed || undefined}
              testId="phone-photos-send"
              aria-haspopup={targets.length > 1 ? 'menu' : undefined}
              onClick={({ currentTarget }) => choose(currentTarget)}
            >
              <SendHorizontal size={16} aria-hidden="true" />
              {targets.length === 1
                ? t('teammatePhoneMedia.sendToOne', { name: firstOf(targets[0]!.name) })
                : t('teammatePhoneMedia.send')}
            </Button>
          )}
        </span>
      )}
      {line && (
        <p className="ph-line" role="status">
          {lineWords(line, t)}
        </p>
      )}
      {menu.node}
    </>
  );
}

/**
 * The kind chooses the words, and a count of exactly 1 takes the key ending in _one. With n at 3
 * the plain key is used and 3 is filled in; kinds without a count get no facts.
 */
function lineWords(line: SendLine, t: ReturnType<typeof useTranslation>['t']): string {
  const isOne = 'n' in line && line.n === 1;
  return t(`teammatePhoneMedia.line.${line.kind}${isOne ? '_one' : ''}`, 'n' in line ? { n: line.n } : {});
}
