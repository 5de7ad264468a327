// Invitations as text messages, where there is a phone to send them.
import { MessageCircle } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Row } from '../../../../core/kit/rows/rows.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { nativeBridge, type PhoneBridge } from '../../../phone/native/capabilities.ts';
import { osOf } from '../../install/install-path.ts';
import { contactsCaps } from '../contacts-calls.ts';
import type { TextStep } from '../text-invites.ts';
import { type TextingProps, useTextInvites } from './use-text-invites.ts';

/** Whether messages can be written here. */
export function canText(bridge: PhoneBridge = nativeBridge): boolean {
  // Either is enough: a bridge that can both pick and write, or a user agent that osOf takes for
  // iOS or Android, where the browser can open a message by itself.
  return isByPhone(bridge) || ['ios', 'android'].includes(osOf(navigator.userAgent));
}

function isByPhone(bridge?: PhoneBridge): boolean {
  const { pick, text } = contactsCaps(bridge);
  // Both are needed, because pick() goes from choosing contacts straight on to composing. With
  // only one of them, the button takes the browser's way.
  return pick && text;
}

export function TextInvites(props: TextingProps): ReactNode {
  const { t, team, bridge } = props;
  const { step, rows, queue, problem, pick, browserText, browserStart } = useTextInvites(props);
  // A step is there only while an invitation is made or written, so the buttons of the queue are
  // held back then, too. While contacts are still being chosen it is null.
  const isBusy = step !== null;
  return (
    <div className="ti-text">
      <Button
        look="outline"
        disabled={!team}
        busy={isBusy}
        onClick={() => void (isByPhone(bridge) ? pick() : browserStart())}
      >
        <MessageCircle size={16} aria-hidden="true" />
        {t('teammate.w3.friends.text')}
      </Button>
      {step && (
        <p className="ti-line" role="status">
          {stepWords(t, step)}
        </p>
      )}
      {problem && (
        <p className="ti-problem" role="alert">
          {problem}
        </p>
      )}
      {queue.length + rows.length > 0 && (
        <div className="ds-rows">
          {queue.map((contact, at) => (
            <Row
              key={`${at}-${contact.name}`}
              title={<bdi>{contact.name || t('teammate.w3.friends.nobody')}</bdi>}
              control={
                <Button look="outline" disabled={isBusy} onClick={() => void browserText(contact)}>
                  {t('teammate.w3.friends.write')}
                </Button>
              }
            />
          ))}
          {rows.map(({ key, name, result }) => (
            <Row
              key={key}
              title={<bdi>{name || t('teammate.w3.friends.nobody')}</bdi>}
              sub={t(`teammate.w3.friends.result.${RESULTS.has(result) ? result : 'cancelled'}`)}
            />
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * Results with words of their own. Any other one reads as 'cancelled', so an unexpected state
 * doesn't end up in a translation key.
 */
const RESULTS: ReadonlySet<string> = new Set(['sent', 'failed', 'opened']);

function stepWords(t: Translate, { i, n, name }: TextStep): string {
  const person = name || t('teammate.w3.friends.nobody');
  // Since i counts from zero, i = 1 and n = 3 read as 2 of 3. A single message goes without the
  // count.
  return n > 1
    ? t('teammate.w3.friends.stepOf', { name: person, at: i + 1, count: n })
    : t('teammate.w3.friends.step', { name: person });
}
