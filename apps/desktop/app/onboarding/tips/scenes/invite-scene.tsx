// A page is shared, and somebody writes in it.
import { ChevronDown, MessageSquare } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TipSceneProps } from '../tip.ts';
import { inviteScene } from './loops.ts';
import { Check, Lines, TipStage } from './pieces.tsx';
import { typedSlice, useTipClock } from './tip-clock.ts';

/**
 * Plays a page being shared with a peer, who then writes in it. Two areas take turns: first the
 * bar with its menu and the share sheet, then the page with the typed text, the peer's cursor and
 * a pin. This number has to match the 5 steps of the typing run in inviteScene, since the text is
 * sliced by it.
 */
const STEPS = 5;

/** Nothing else is pressed. */
const HINTS = { moves: { page: '' } };

/**
 * The menu is on from 'menu' to 'sheet', at 900 and 1650 in the loop. Its marker moves from 0 to 1
 * at 'aim-share', between the two.
 */
export function InviteScene(props: TipSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const loop = useMemo(inviteScene, []);
  const moment = useTipClock(loop, props);
  const { phase, R, still } = moment;
  const has = (id: string): boolean => still || R(id);
  // Used for the face, the row in the sheet and the label of the cursor, so the one invited is the
  // one who writes.
  const name = t('tipScenes.peer');
  // A single switch for both areas and for the peer's cursor, so they can't get out of step. A
  // still scene shows the page.
  const isInPage = has('page');
  return (
    <TipStage
      id="invite"
      loop={loop}
      moment={moment}
      playing={props.playing}
      hints={HINTS}
      peer={{ name, visible: isInPage }}
    >
      <div className="tsc-area tsc-page" data-on={isInPage || undefined}>
        <Lines count={2} />
        <p>
          {typedSlice(t('tipScenes.invite.typed'), phase, loop, locale, STEPS)}
          <span data-peer />
        </p>
        <Lines count={2} />
        <i className="tsc-pin" data-on={has('pin') || undefined}>
          <MessageSquare aria-hidden="true" />
        </i>
      </div>
      <div className="tsc-area" data-on={!isInPage || undefined}>
        <div className="tsc-bar">
          <i />
          <span className="tsc-split">
            <b>{t('tree.publish')}</b>
            <b data-aim="caret" data-pressed={phase === 'press-caret' || undefined}>
              <ChevronDown aria-hidden="true" />
            </b>
          </span>
        </div>
        <div className="tsc-menu" data-on={(has('menu') && !has('sheet')) || undefined}>
          <i data-at={has('aim-share') ? 1 : 0} />
          <span>{t('tree.publish')}</span>
          <span data-aim="share">{t('tree.share')}</span>
        </div>
        <div className="tsc-share" data-on={has('sheet') || undefined}>
          <i className="tsc-face">{name.slice(0, 1)}</i>
          <b>{name}</b>
          <span className="tsc-chip">{t('tipScenes.invite.role')}</span>
          <Check on={has('invited')} />
        </div>
      </div>
    </TipStage>
  );
}
