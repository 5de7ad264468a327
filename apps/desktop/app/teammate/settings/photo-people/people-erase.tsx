/*
 * Erases the stored faces in two steps: the first button only opens a question, and the danger
 * button in it calls eraseAll. isAsking decides which of the two views is drawn.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { errorWords } from '../stack/error-words.ts';
import type { StepContext } from '../stack/step-context.ts';
import type { PhotoPeopleBridge } from './photo-people-bridge.ts';

export interface PeopleEraseProps extends Pick<StepContext, 't' | 'say'> {
  bridge: PhotoPeopleBridge;
}

/** Erases every face that this computer has stored, after a question. */
export function PeopleErase({ t, bridge, say }: PeopleEraseProps): ReactNode {
  const [isAsking, setAsking] = useState(false);
  const erase = useAction(
    'people',
    async () => {
      // The question closes and the news goes out only once eraseAll is through. If it throws,
      // both are skipped, and the question stays open with the failure in its text.
      await bridge.eraseAll();
      setAsking(false);
      say(t('teammate.people.erase.done'));
    },
    (error) => errorWords(t, error),
  );
  if (!isAsking) {
    return (
      <div className="tph-erase">
        <p>{t('teammate.people.page.eraseLine')}</p>
        <Button look="danger" testId="people-erase" onClick={() => setAsking(true)}>
          {t('teammate.people.page.eraseAll')}
        </Button>
      </div>
    );
  }
  // Cancel takes the focus when the question opens, so a stray Enter leaves the faces alone.
  return (
    <div className="tph-erase">
      <p role="alert">
        <strong>{t('teammate.people.erase.title')}</strong> {t('teammate.people.erase.body')} {erase.failure}
      </p>
      <Button autoFocus onClick={() => setAsking(false)}>
        {t('teammate.people.erase.cancel')}
      </Button>
      <Button look="danger" busy={erase.isBusy} testId="people-erase-go" onClick={() => void erase.run()}>
        {t('teammate.people.erase.go')}
      </Button>
    </div>
  );
}
