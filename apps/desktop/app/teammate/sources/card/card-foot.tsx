// What can be pressed at each step of a look. Each button belongs to its step: none takes a press that was meant for the last one.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useArmed } from '../../thread/docks/pieces/use-armed.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { SourcesPayload } from './after-look.ts';
import type { Words } from './card-body.tsx';
import { primaryFor } from './labels.ts';
import type { CardPhase } from './reduce-card.ts';
import type { LookCard } from './use-look.ts';

/**
 * Begin and Send get these props whole. Without onNotHere, as for a card in the thread, its button
 * is left out.
 */
export interface CardFootProps {
  look: LookCard;
  words: Words;
  payload: SourcesPayload;
  isBlocked: boolean;
  onClose(): void;
  onNotHere?: (() => void) | undefined;
}

/** How the look is left. */
const CLOSE: { [Phase in CardPhase]?: string } = {
  looking: 'teammate.w3.sources.stop',
  'share-offer': 'teammate.w3.sources.notNow',
  shared: 'teammate.w3.sources.done',
};

export function CardFoot(props: CardFootProps): ReactNode {
  const { look, words, onClose, onNotHere } = props;
  const { t } = words;
  const { phase, picked, view } = look.state;
  // With hits on the list, the button ends the look by look.stop and there is still something to
  // choose from. Without any, the same button goes to onClose, which closes the card.
  const isStop = phase === 'looking' && Boolean(view?.hits.length);
  const isOver = phase === 'found' || phase === 'nothing';
  // While looking, the send button comes only once a file is picked; in "found" it is there from
  // the start and stays disabled until then.
  const isSending = phase === 'sending' || phase === 'found' || (phase === 'looking' && picked !== null);
  // The key on the closing button gives each phase a new element, so a press begun on the old one
  // doesn't end on the new one. The listener on the div runs in the capture phase, before those of
  // the buttons.
  return (
    <div className="tsrc-acts" onClickCapture={ignoreSecond}>
      {isOver && onNotHere && <Button onClick={onNotHere}>{t('teammate.thread.menu.notHere')}</Button>}
      {phase !== 'sending' && (
        <Button key={phase} onClick={isStop ? look.stop : onClose}>
          {t(CLOSE[phase] ?? 'teammate.w3.sources.back')}
        </Button>
      )}
      {(phase === 'offer' || phase === 'pick') && <Begin {...props} />}
      {isSending && <Send {...props} />}
      {phase === 'nothing' && (
        <Button look="outline" onClick={look.again}>
          {t('teammate.w3.sources.again')}
        </Button>
      )}
      {phase === 'share-offer' && (
        <Button look="primary" testId="tm-src-share" onClick={look.share}>
          {t('teammate.w3.sources.share')}
        </Button>
      )}
    </div>
  );
}

function Begin({ look, words: { t } }: CardFootProps): ReactNode {
  const { offer, selected } = look.state;
  // Null while no suggestion matches the selected id, and then there is no main button.
  const label = primaryFor(
    offer?.suggestions.find(({ id }) => id === selected),
    t,
  );
  // chooseDrive is there only where a drive can be chosen; its absence takes the button away.
  return (
    <>
      {look.chooseDrive && (
        <Button look="outline" testId="tm-src-drive" onClick={look.chooseDrive}>
          {t('teammate.w3.sources.drive')}
        </Button>
      )}
      {label && (
        <Button look="primary" testId="tm-src-look" onClick={look.look}>
          {label}
        </Button>
      )}
    </>
  );
}

function Send({ look, words: { t }, payload, isBlocked }: CardFootProps): ReactNode {
  const { phase, picked, error } = look.state;
  // After NEEDS_CONFIRM the same button asks again with other words, and its next press calls
  // look.send(true). The text given to useArmed holds the picked file and this flag, so a change
  // of either counts as a new question.
  const isAsked = error === 'NEEDS_CONFIRM';
  // What the look has picked by itself, and the question about a private file, have to be read first.
  const isArmed = useArmed(`${picked} ${isAsked}`, look.isOwnPick && !isAsked);
  const label = picked ? 'teammate.thread.sendTo' : 'teammate.thread.pickToSend';
  // aria-disabled alone stops no click, unlike disabled, so onClick checks isArmed itself. The
  // button can keep the focus while it isn't armed.
  return (
    <Button
      look="primary"
      busy={phase === 'sending'}
      disabled={!picked || isBlocked}
      aria-disabled={!isArmed || undefined}
      testId="teammate-send"
      onClick={() => isArmed && void look.send(isAsked)}
    >
      {isAsked ? t('teammate.w3.sources.sendPrivate') : t(label, { name: firstOf(payload.requesterName) })}
    </Button>
  );
}

/** The second press of a double click was meant for the step before. */
function ignoreSecond(event: React.MouseEvent): void {
  // The browser counts quick clicks in detail: 1 for a single click, 2 for the second of a double
  // one, and 0 for a press by the keyboard, which therefore always passes. Stopped in the capture
  // phase, the event doesn't reach the button.
  if (event.detail < 2) return;
  event.preventDefault();
  event.stopPropagation();
}
