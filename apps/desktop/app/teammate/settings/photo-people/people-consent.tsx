/*
 * Explains what is done with faces and offers a no and a yes. The no goes straight to onNo, while
 * the yes runs bridge.turnOn through useAction, which supplies the busy button and the words for a
 * failure. Neither answer hides the component; whoever renders it has to do that.
 */
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { errorWords } from '../stack/error-words.ts';
import type { PhotoPeopleBridge } from './photo-people-bridge.ts';

export interface PeopleConsentProps {
  t: Translate;
  bridge: PhotoPeopleBridge;
  /** The heading stands elsewhere already. */
  hidesTitle?: boolean;
  /** The person would rather not. */
  onNo(): void;
}

/** Says what happens with the faces, and begins only when the person agrees. */
export function PeopleConsent({ t, bridge, hidesTitle, onNo }: PeopleConsentProps): ReactNode {
  // turnOn is passed on without its object, so a bridge given here must not rely on `this` in it.
  const agree = useAction('people', bridge.turnOn, (error) => errorWords(t, error));
  return (
    <div className="tph-consent">
      {!hidesTitle && <h3>{t('teammate.people.sheet.title')}</h3>}
      <p>{t('teammate.people.consent.lede')}</p>
      <ul>
        <li>{t('teammate.people.consent.here')}</li>
        <li>{t('teammate.people.consent.names')}</li>
        <li>{t('teammate.people.consent.erase')}</li>
      </ul>
      <p role="alert" className="ds-problem">
        {agree.failure}
      </p>
      <div className="tph-ways">
        <Button onClick={onNo}>{t('teammate.people.consent.no')}</Button>
        <Button look="primary" busy={agree.isBusy} testId="people-agree" onClick={() => void agree.run()}>
          {t('teammate.people.consent.yes')}
        </Button>
      </div>
    </div>
  );
}
