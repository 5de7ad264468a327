// The last step of a sign-up: the name that others will see.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { announceDisplayName, announceSlugRenames } from '../../../core/account/announcements.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietDialog, QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { apiFetch } from '../../../core/service/api-client.ts';
import { session } from '../../../core/session/session.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { refreshWorkspaces } from '../../../core/workspace/active-workspace.ts';
import { serviceWords } from './sign-in-form.tsx';
import './sign-in.css';

/**
 * Both fields may be absent, and so may the whole answer; the submit then falls back on the typed
 * name.
 */
interface ProfileAnswer {
  displayName?: string;
  workspaceSlugRenames?: unknown;
}

/** Closing it keeps the name that the person has. */
export function ProfileStep({ onDone }: { onDone(): void }): ReactNode {
  const { t } = useTranslation();
  // Taken from the session at the first render only: a later change of the user there doesn't
  // overwrite what somebody is typing.
  const [name, setName] = useState(session.get().user?.displayName ?? '');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [fieldId, problemId] = [useId(), useId()];

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    const displayName = name.trim();
    if (isBusy) return;
    // At least one letter or number of any script has to be in it: "Zoë", "李" and "7" pass, while
    // an empty name, "---" and a lone "😀" don't. Spaces at the ends are gone by now, so a name of
    // blanks counts as empty.
    if (!/[\p{L}\p{N}]/u.test(displayName)) return setProblem(t('profileStep.nameNeeded'));
    setProblem('');
    setBusy(true);
    try {
      // The announcements wait for the saved answer: a refusal goes straight to the catch, and the
      // rest of the app hears nothing of the new name.
      const answer = await saveName(displayName);
      announceSlugRenames(answer?.workspaceSlugRenames);
      // The name as the service has stored it goes before the typed one.
      announceDisplayName(answer?.displayName ?? displayName);
      // The person's own workspace is called after them.
      refreshWorkspaces();
      // The button stays busy after a success, because the step ends here; only the catch frees it
      // for another try.
      onDone();
    } catch (error) {
      // The service's own message comes first. Where it gave none, or no answer came, the general
      // words stand in.
      setProblem(serviceWords(error) ?? t('profileStep.notSaved'));
      setBusy(false);
    }
  };
  return (
    <QuietDialog
      title={t('profileStep.title')}
      subtitle={t('profileStep.body')}
      testId="profile-step"
      width={420}
      onClose={onDone}
    >
      <form className="si-form" onSubmit={(event) => void submit(event)}>
        <QuietField label={t('profileStep.name')} htmlFor={fieldId}>
          <input
            id={fieldId}
            className={quietInputClass}
            autoComplete="name"
            data-autofocus=""
            maxLength={80}
            value={name}
            aria-invalid={problem ? true : undefined}
            aria-describedby={problemId}
            onFocus={(event) => event.target.select()}
            onChange={(event) => setName(event.target.value)}
          />
        </QuietField>
        <p id={problemId} role="alert" className="si-problem">
          {problem}
        </p>
        <Button type="submit" look="primary" busy={isBusy} testId="profile-save">
          {t('common.continue')}
        </Button>
      </form>
    </QuietDialog>
  );
}

/**
 * `confirmName` goes along even when the name is unchanged. Pressing the button on the prefilled
 * name therefore still sends a request, whereas closing the dialog sends none.
 */
function saveName(displayName: string): Promise<ProfileAnswer | null> {
  const options = { credentials: 'include', silent: true } as const;
  return apiFetch('PATCH', '/account/profile', { displayName, confirmName: true }, options);
}
