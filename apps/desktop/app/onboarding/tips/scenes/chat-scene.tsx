// Vyr is asked for a page, and it is there.
import { FileText } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TipSceneProps } from '../tip.ts';
import { chatScene } from './loops.ts';
import { Check, TipStage } from './pieces.tsx';
import { useTipClock } from './tip-clock.ts';

/** Nothing else is pressed. */
const HINTS = { moves: { sent: '' } };

/**
 * Shows a suggestion being pressed, sent and answered with a page. The chip and the asked line use
 * the same text, and one goes off as the other comes on at 'sent'. The dots of the reply stay
 * until 'reply' replaces them with words.
 */
export function ChatScene(props: TipSceneProps): ReactNode {
  const { t } = useTranslation();
  const loop = useMemo(chatScene, []);
  const moment = useTipClock(loop, props);
  // The chip's pressed look compares phase itself, so it holds for that single phase: from
  // 'press-chip' at 1000 to 'sent' at 1120.
  const { phase, R, still } = moment;
  // When the scene stands still each id counts, which leaves the reply and the checked page on and
  // the chip off.
  const has = (id: string): boolean => still || R(id);
  return (
    <TipStage id="chat" loop={loop} moment={moment} playing={props.playing} hints={HINTS}>
      <div className="tsc-area tsc-chat" data-on>
        <p className="tsc-asked" data-on={has('sent') || undefined}>
          {t('tipScenes.chat.ask')}
        </p>
        <p className="tsc-reply" data-on={has('thinking') || undefined}>
          <AiMark size={14} tone="brand" />
          {has('reply') ? t('tipScenes.chat.reply') : <i className="tsc-dots" />}
        </p>
        <p className="tsc-file" data-on={has('card') || undefined}>
          <FileText aria-hidden="true" />
          <b>{t('tipScenes.chat.page')}</b>
          <Check on={has('built')} />
        </p>
        <span
          className="tsc-chip"
          data-aim="chip"
          data-on={!has('sent') || undefined}
          data-pressed={phase === 'press-chip' || undefined}
        >
          {t('tipScenes.chat.ask')}
        </span>
      </div>
    </TipStage>
  );
}
