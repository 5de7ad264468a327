// The last step of a sign-up: the name that others will see, and a few words about the person if they like.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { deriveHandleSlug, validateDisplayName } from '#shared/text/display-name.ts';
import { useBranding } from '../../core/account/branding.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { publicHostFor } from '../frame/public-host.ts';
import { type NameStatus, nameProblemText, useNameCheck } from './name-check.ts';
import { personalize, saveName } from './save-profile.ts';
import './profile.css';

export interface ProfileStepProps {
  apiRoot: string;
  headers: Record<string, string>;
  /**
   * The name that the person comes with. It fills the field at first, and is handed back unchanged
   * if they skip the step.
   */
  displayName: string;
  /** The address of the person's own workspace. */
  handle: string | null;
  /**
   * Called once the name is saved, or at once on skipping. `name` is the saved one in the first
   * case and `displayName` in the second, whatever was typed.
   */
  onDone(end: { skipped: boolean; name: string }): void;
  /** Runs what may give the person's pages another address, while nothing is written to them. */
  whileMoving?<T>(save: () => Promise<T>): Promise<T>;
}

const log = createLogger('ProfileStep');

export function ProfileStep(props: ProfileStepProps): ReactNode {
  // Without a `whileMoving` the save simply runs straight away.
  const { apiRoot, headers, displayName, handle, onDone, whileMoving = (save) => save() } = props;
  const { t } = useTranslation();
  const [name, setName] = useState(displayName);
  const [bio, setBio] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  // Worked out from `name` on each render, so it follows the typing by itself; `problem`, in
  // contrast, is set when a save is tried and stays until the name is edited or saved again.
  const status = useNameCheck(name, { apiRoot, headers, handle });
  const [nameId, bioId, statusId] = [useId(), useId(), useId()];

  // Saves the name first, as the few words are optional and the name may be refused. A refusal
  // shows its message, or a general text if it has none, and ends here: the words aren't sent and
  // the step stays open. An exception is left to `submit`.
  const save = async (value: string): Promise<void> => {
    const requests = { apiRoot, headers };
    // The last argument says whether the name differs from the one the person came with. Spaces
    // around the old name don't count: "Mia" against " Mia " is no change.
    const saved = await whileMoving(() => saveName(requests, value, value !== displayName.trim()));
    if (!saved.ok) return setProblem(saved.message || t('bioStep.couldNotSaveDisplayName'));
    // Words made up of spaces alone are not sent. The result isn't looked at, so an answer that
    // reports a failure doesn't hold the person up.
    if (bio.trim()) await personalize(requests, bio.trim());
    onDone({ skipped: false, name: value });
  };
  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isBusy) return;
    // Checks the form of the name again at this moment, and passes on the checked value instead of
    // the raw text of the field.
    const checked = validateDisplayName(name);
    if (!checked.ok) return setProblem(nameProblemText(checked, t));
    // Of the states left here, "taken" alone stops the save. "checking" lets it through, so that
    // whoever is quicker than the delayed check needn't wait; the service then decides.
    if (status.state === 'taken') return setProblem(t('profileStep.nameTakenError'));
    setProblem('');
    setBusy(true);
    try {
      await save(checked.value);
    } catch (error) {
      // Reached when a request throws instead of answering, so the person is told of the network
      // and may try again with what they typed.
      log.warn('[profile-step] save failed', error);
      setProblem(t('bioStep.networkError'));
    } finally {
      // Also runs after a refused name, where `save` returns without throwing; otherwise the
      // fields would stay read-only.
      setBusy(false);
    }
  };

  return (
    <form className="ps-form" onSubmit={(event) => void submit(event)} noValidate>
      <QuietField label={t('profileStep.name')} htmlFor={nameId}>
        <input
          id={nameId}
          className={quietInputClass}
          autoComplete="name"
          data-autofocus=""
          value={name}
          readOnly={isBusy}
          aria-invalid={problem ? true : undefined}
          aria-describedby={statusId}
          onFocus={(event) => event.target.select()}
          onChange={(event) => {
            setName(event.target.value);
            // The complaint was about the former name, so it goes with the first change.
            setProblem('');
          }}
        />
        <NameNews id={statusId} name={name} status={status} onUse={setName} />
      </QuietField>
      <QuietField label={t('profileStep.bio')} htmlFor={bioId}>
        <textarea
          id={bioId}
          className={quietInputClass}
          rows={3}
          maxLength={1000}
          placeholder={t('profileStep.bioHint')}
          value={bio}
          readOnly={isBusy}
          onChange={(event) => setBio(event.target.value)}
        />
      </QuietField>
      <p role="alert" className="ps-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={isBusy} testId="profile-save">
        {t('common.continue')}
      </Button>
      <Button
        disabled={isBusy}
        testId="profile-skip"
        onClick={() => onDone({ skipped: true, name: displayName })}
      >
        {t('profileStep.skip')}
      </Button>
    </form>
  );
}

interface NameNewsProps {
  /**
   * Both forms of the news carry this id, because the input's `aria-describedby` names it whatever
   * the state is.
   */
  id: string;
  name: string;
  status: NameStatus;
  /**
   * Puts the free name into the field, from where it is checked like a typed one.
   */
  onUse(name: string): void;
}

/** The address that the name gives, or what speaks against it. */
function NameNews({ id, name, status, onUse }: NameNewsProps): ReactNode {
  const { t } = useTranslation();
  const { domain } = useBranding();
  // Returns before an address is derived, since a name of the wrong form has none worth showing.
  if (status.state === 'invalid') {
    // Whoever has just emptied the field knows that it is empty.
    return (
      <p id={id} className="ps-news" role="status">
        {name.trim() ? status.message : ''}
      </p>
    );
  }
  // The address is shown while it is still being checked, and for a taken name too, where the text
  // before it says so. A button follows if the service named a free one.
  const host = publicHostFor(deriveHandleSlug(name), domain);
  return (
    <div id={id} className="ps-news" role="status" data-state={status.state}>
      <span>{t(status.state === 'taken' ? 'profileStep.taken' : 'profileStep.address')} </span>
      <bdi dir="ltr">{host}</bdi>
      {status.state === 'taken' && status.freeName && (
        <button type="button" className="cd-link" onClick={() => onUse(status.freeName!)}>
          {t('profileStep.useFree', { name: status.freeName })}
        </button>
      )}
    </div>
  );
}
