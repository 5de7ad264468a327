// What is new, card by card: a scene that plays it, what it is good for, and a button that leads there.
import { type ReactNode, useRef, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietSheet } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { usePageVisible, usePhoneSheet, usePrefersReducedMotion } from '../scenes/flags.ts';
import { useWrittenThrough } from '../written-through.ts';
import type { Announcement } from './announcements.ts';
import { NewsScene } from './scenes/news-scene.tsx';
import type { WhatsNew } from './use-whats-new.ts';
import './whats-new-dialog.css';

/**
 * Shows the cards of one announcement, one at a time, and hands the person's choice back through
 * close and tryIt. The dialog holds only the position and the furthest card reached; whether it is
 * shown at all is decided by its owner. Dismissing it and writing on both end in close, with a
 * different method name, while "Try it" passes the current card and its index.
 */
export interface WhatsNewDialogProps extends Pick<WhatsNew, 'close' | 'tryIt'> {
  announcement: Announcement;
}

export function WhatsNewDialog({ announcement, close, tryIt }: WhatsNewDialogProps): ReactNode {
  const { t } = useTranslation();
  const [at, setAt] = useState(0);
  const reached = useRef(0);
  // Going back doesn't lower it: after cards 0, 1, 2 and back to 1, `at` is 1 and reached is 2. As
  // a ref it gives the close callbacks the value of the latest render.
  reached.current = Math.max(reached.current, at);
  const stage = useRef<HTMLDivElement>(null);
  const leavesKeyboard = useWrittenThrough(stage, () => close('writing', reached.current));
  const isReduced = usePrefersReducedMotion();
  const isVisible = usePageVisible();
  const { cards } = announcement;
  // Needs at least one card, which useWhatsNew checks before it shows an announcement. The buttons
  // keep `at` in range: Back is there only above 0, Next only before the last card.
  const card = cards[at]!;
  const count = cards.length;
  // The position is held outside the frame, so a change between sheet and dialog keeps the current
  // card.
  const Frame = usePhoneSheet() ? QuietSheet : QuietDialog;
  return (
    <Frame
      title={t(`whatsNew.${card.words}.title`)}
      subtitle={
        <span className="wn-lede" aria-live="polite">
          {t(`whatsNew.${card.words}.body`)}
        </span>
      }
      onClose={() => close('dismiss', reached.current)}
      isUnasked
      leavesKeyboard={leavesKeyboard}
      width={600}
      testId="whats-new"
      footer={
        <div className="wn-foot">
          <small>{count > 1 ? t('whatsNew.place', { n: at + 1, count }) : t('whatsNew.new')}</small>
          {at > 0 && <Button onClick={() => setAt(at - 1)}>{t('whatsNew.back')}</Button>}
          {at < count - 1 && <Button onClick={() => setAt(at + 1)}>{t('whatsNew.next')}</Button>}
          <Button look="primary" testId="whats-new-try" onClick={() => tryIt(card, at)}>
            {t('whatsNew.tryIt')}
          </Button>
        </div>
      }
    >
      <div ref={stage}>
        <NewsScene key={card.id} id={card.id} playing={isVisible} reduced={isReduced} />
      </div>
    </Frame>
  );
}
