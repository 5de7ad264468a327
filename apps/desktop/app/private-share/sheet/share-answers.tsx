// What stands in place of the sheet: once everything is sent, and where nothing can be.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PrivateSharing } from '#shared/shell/private-share.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * The two lists are shown apart because they mean different things: those in sentTo can find it
 * already, while for those who were invited something is still awaited. A list without names is
 * left out, and both can appear together.
 */
export function Sent(props: { sentTo: string[]; invited: string[]; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const { sentTo, invited, onClose } = props;
  return (
    <QuietDialog
      title={t('privateShare.isSent')}
      width={460}
      testId="private-share"
      onClose={onClose}
      footer={
        <Button look="primary" data-autofocus="" onClick={onClose}>
          {t('privateShare.done')}
        </Button>
      }
    >
      <ul className="ps-sent" role="status">
        {sentTo.length > 0 && (
          <li>
            <Check size={18} aria-hidden="true" />
            <span>
              {t('privateShare.sentTo', { names: sentTo.join(', ') })}
              <small>{t('privateShare.theyFindIt')}</small>
            </span>
          </li>
        )}
        {invited.length > 0 && (
          <li>
            <Check size={18} aria-hidden="true" />
            <span>
              {t('privateShare.invited', { names: invited.join(', ') })}
              <small>{t('privateShare.invitedWait')}</small>
            </span>
          </li>
        )}
      </ul>
    </QuietDialog>
  );
}

/**
 * Shares its name with the component below. Types and values have separate names in TypeScript, so
 * one import of Missing brings both. Extract ties it to PrivateSharing: a state that is no longer
 * in there drops out here too.
 */
export type Missing = Extract<PrivateSharing, 'signed-out' | 'no-keys'>;

interface MissingProps {
  title: string;
  missing: Missing;
  onSignIn(): void;
  onClose(): void;
}

/**
 * Takes the place of the whole sheet, under the same title and test id.
 */
export function Missing({ title, missing, onSignIn, onClose }: MissingProps): ReactNode {
  const { t } = useTranslation();
  // Decides the button's words, what it does and the text together. Signing in helps only somebody
  // who is signed out; without keys the button just closes.
  const isOut = missing === 'signed-out';
  return (
    <QuietDialog
      title={title}
      width={460}
      testId="private-share"
      onClose={onClose}
      footer={
        <Button look="primary" data-autofocus="" onClick={isOut ? onSignIn : onClose}>
          {t(isOut ? 'privateShare.signIn' : 'privateShare.done')}
        </Button>
      }
    >
      <p>{t(isOut ? 'privateShare.signedOut' : 'privateShare.noKeys')}</p>
    </QuietDialog>
  );
}
