// What can be pressed at each step of a look. Each button belongs to its step: none takes a press that was meant for the last one.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { firstOf } from '../../thread/people/names.ts';
import type { SourcesPayload } from './after-look.ts';
import type { Words } from './card-body.tsx';
import { primaryFor } from './labels.ts';
import type { LookCard } from './use-look.ts';

export interface CardFootProps {
  look: LookCard;
  words: Words;
  payload: SourcesPayload;
  isBlocked: boolean;
  onClose(): void;
  onNotHere?: (() => void) | undefined;
}

export function CardFoot({
  look,
  words: { t },
  payload,
  isBlocked,
  onClose,
  onNotHere,
}: CardFootProps): ReactNode {
  const { phase, offer, selected, picked, error } = look.state;
  const close = (key: string) => (
    <Button key={`${phase} close`} onClick={onClose}>
      {t(key)}
    </Button>
  );
  const notHere = onNotHere && (
    <Button key={`${phase} not`} onClick={onNotHere}>
      {t('teammate.thread.menu.notHere')}
    </Button>
  );
  const name = firstOf(payload.requesterName);
  const isAsked = error === 'NEEDS_CONFIRM';
  const send = (
    <Button
      key="send"
      look="primary"
      busy={phase === 'sending'}
      disabled={!picked || isBlocked}
      testId="teammate-send"
      onClick={() => void look.send(isAsked)}
    >
      {isAsked
        ? t('teammate.w3.sources.sendPrivate')
        : t(picked ? 'teammate.thread.sendTo' : 'teammate.thread.pickToSend', { name })}
    </Button>
  );
  switch (phase) {
    case 'offer':
    case 'pick': {
      const place = primaryFor(
        offer?.suggestions.find(({ id }) => id === selected),
        t,
      );
      return (
        <div className="tsrc-acts" onClickCapture={ignoreSecond}>
          {close('teammate.w3.sources.back')}
          {look.chooseDrive && (
            <Button key="drive" look="outline" testId="tm-src-drive" onClick={look.chooseDrive}>
              {t('teammate.w3.sources.drive')}
            </Button>
          )}
          {place && (
            <Button key="look" look="primary" testId="tm-src-look" onClick={look.look}>
              {place}
            </Button>
          )}
        </div>
      );
    }
    case 'looking':
      return (
        <div className="tsrc-acts" onClickCapture={ignoreSecond}>
          {close('teammate.w3.sources.stop')}
          {picked && send}
        </div>
      );
    case 'found':
    case 'sending':
      return (
        <div className="tsrc-acts" onClickCapture={ignoreSecond}>
          {phase === 'found' && notHere}
          {phase === 'found' && close('teammate.w3.sources.back')}
          {send}
        </div>
      );
    case 'nothing':
      return (
        <div className="tsrc-acts" onClickCapture={ignoreSecond}>
          {notHere}
          <Button key="again" look="outline" onClick={look.again}>
            {t('teammate.w3.sources.again')}
          </Button>
        </div>
      );
    case 'share-offer':
      return (
        <div className="tsrc-acts" onClickCapture={ignoreSecond}>
          {close('teammate.w3.sources.notNow')}
          <Button key="share" look="primary" testId="tm-src-share" onClick={look.share}>
            {t('teammate.w3.sources.share')}
          </Button>
        </div>
      );
    case 'shared':
      return <div className="tsrc-acts">{close('teammate.w3.sources.done')}</div>;
    default:
      return <div className="tsrc-acts">{close('teammate.w3.sources.back')}</div>;
  }
}

/** The second press of a double click was meant for the step before. */
function ignoreSecond(event: React.MouseEvent): void {
  if (event.detail < 2) return;
  event.preventDefault();
  event.stopPropagation();
}
