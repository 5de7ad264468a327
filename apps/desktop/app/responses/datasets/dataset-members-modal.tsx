// Who may use a dataset: people are added by their address, get another role, and are taken out again.

import { X } from 'lucide-react';
import { type FormEvent, type ReactNode, useCallback, useEffect, useId, useState } from 'react';
import type { DatasetMembers, DatasetRole, DatasetScope } from '#shared/service/datasets.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietPrimary, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { ask } from '../../core/service/ask.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { failureWords, isRefused } from '../../publishing/booking/requests.ts';
import { RoleChoice } from './role-choice.tsx';
import { isResolvedDatasetId } from './suggested-members.ts';
import './datasets.css';

export interface DatasetMembersModalProps {
  /**
   * A change of this id clears the list and loads again. An id that isResolvedDatasetId rejects
   * leads to no loading request.
   */
  datasetId: string;
  /** The dataset's. */
  name: string;
  onClose(): void;
}

/**
 * The stem of two text keys. For errAdd they are datasetMembers.errAddStatus and
 * datasetMembers.errAdd, so a new member of this union needs both texts.
 */
type ErrorKey = 'errAdd' | 'errUpdate' | 'errRemove';

const ONCE = { noRetry: true, silent: true };
/**
 * Sets the order of the options. Each value also needs its own text under datasetMembers.scope.
 */
const SCOPES: readonly DatasetScope[] = ['MEMBERS', 'WORKSPACE'];

/**
 * Shows what the service last reported and changes nothing locally. Adding, a new role, removal
 * and the scope all run through act, which sends the change and then loads the whole list again,
 * so the screen follows the service's own result.
 */
export function DatasetMembersModal({ datasetId, name, onClose }: DatasetMembersModalProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  // Null means nothing to show yet, or no longer allowed to be shown. The form, the list and the
  // scope are drawn only when it is set.
  const [shown, setShown] = useState<DatasetMembers | null>(null);
  // The spinner needs this and an empty shown together, so a reload after a change keeps the list
  // in place instead of flashing.
  const [isLoading, setLoading] = useState(false);
  // One flag for the whole dialog: a change to one person locks the roles, removals and scope of
  // all. The address field stays enabled, so it keeps the focus and the next address can be typed
  // meanwhile.
  const [isBusy, setBusy] = useState(false);
  // Kept apart from error because a refusal replaces the whole content, while an error appears
  // below whatever is shown.
  const [isRefusedHere, setRefused] = useState(false);
  const [error, setError] = useProblem();
  const isShown = useIsShown();
  const [typed, setTyped] = useState('');
  // Not reset after somebody is added, so several people can get the same role in a row.
  const [role, setRole] = useState<DatasetRole>('READER');
  // A new object at each render, but its content depends on datasetId alone. That is why load may
  // use it while listing just the id.
  const here = { dataset: datasetId };

  // The texts change with the language only.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is a new function at each render.
  const load = useCallback(async (): Promise<void> => {
    // Old messages go first, before the id is checked, so a message about one dataset doesn't
    // remain under another.
    setError('');
    setRefused(false);
    // Leaves before the loading flag is set: no request, no spinner and no error for such an id.
    if (!isResolvedDatasetId(datasetId)) return;
    setLoading(true);
    try {
      setShown(await ask('GET /datasets/:dataset/members', here, ONCE));
    } catch (failure) {
      // After the dialog is gone there is nobody to tell, so the failure is dropped.
      if (!isShown()) return;
      // Losing access also takes away a list that was shown before. Other failures leave the last
      // list standing and add a message, with the status in it when the service refused, or the
      // error's own text otherwise.
      if (statusOf(failure) === 403) {
        setShown(null);
        setRefused(true);
      } else if (isRefused(failure)) setError(t('datasetMembers.errLoadStatus', { status: failure.status }));
      else setError(errText(failure, t('datasetMembers.errLoad')));
    }
    setLoading(false);
  }, [datasetId]);
  useEffect(() => {
    // The members of the previous dataset must not stand under the new name while the new ones
    // load.
    setShown(null);
    void load();
  }, [load]);

  // Runs one change at a time. The key chooses the failure texts, and change is a function so that
  // no request starts when the dialog is busy.
  const act = async (key: ErrorKey, change: () => Promise<unknown>): Promise<void> => {
    if (isBusy) return;
    setError('');
    setBusy(true);
    try {
      await change();
      // The next address may be typed already.
      if (key === 'errAdd') setTyped((now) => (now === typed ? '' : now));
      // Still inside the busy time, so controls open again after the reload has ended. Load
      // handles its own failed requests, so the catch below words the failures of the change.
      await load();
    } catch (failure) {
      // The typed address and the list stay as they were, ready for another try.
      setError(failureWords(failure, t, `datasetMembers.${key}Status`, `datasetMembers.${key}`));
    }
    setBusy(false);
  };
  // Enter and the button both arrive here. An address of spaces trims to an empty text and sends
  // nothing.
  const add = (event: FormEvent): void => {
    event.preventDefault();
    const email = typed.trim();
    const given = { body: { email, role }, ...ONCE };
    if (email) void act('errAdd', () => ask('POST /datasets/:dataset/members', here, given));
  };

  return (
    <QuietDialog
      title={t('datasetMembers.title')}
      subtitle={<b dir="auto">{name}</b>}
      width={520}
      testId="dataset-members"
      onClose={onClose}
    >
      {isLoading && !shown && (
        <p role="status">
          <span className="ds-spinner" aria-hidden="true" />
          <span className="ds-hidden-text">{t('common.loading')}</span>
        </p>
      )}
      {isRefusedHere && <p role="alert">{t('datasetMembers.forbidden')}</p>}
      {shown && (
        <div className="dsm" aria-busy={isBusy || undefined}>
          <form className="dsm-add" onSubmit={add}>
            <input
              className={quietInputClass}
              type="email"
              data-autofocus=""
              aria-label={t('datasetMembers.email')}
              placeholder={t('datasetMembers.email')}
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
            />
            <RoleChoice role={role} label={t('datasetMembers.newRole')} onChoose={setRole} />
            <QuietPrimary type="submit" disabled={!typed.trim() || isBusy}>
              {t('datasetMembers.add')}
            </QuietPrimary>
          </form>
          <ul className="dsm-list">
            {shown.members.map(({ userId, displayName, email, avatarUrl, role: held }) => (
              <li key={userId}>
                <UserAvatar name={displayName} avatarUrl={avatarUrl} size={32} decorative />
                <span>
                  <b dir="auto">{displayName}</b>
                  <small dir="ltr">{email}</small>
                </span>
                <RoleChoice
                  role={held}
                  label={t('datasetMembers.roleOf', { name: displayName })}
                  disabled={isBusy}
                  onChoose={(next) =>
                    void act('errUpdate', () =>
                      ask(
                        'PATCH /datasets/:dataset/members/:person',
                        { ...here, person: userId },
                        { body: { role: next }, ...ONCE },
                      ),
                    )
                  }
                />
                <IconButton
                  label={t('datasetMembers.remove', { name: displayName })}
                  disabled={isBusy}
                  onClick={() =>
                    void act('errRemove', () =>
                      ask('DELETE /datasets/:dataset/members/:person', { ...here, person: userId }, ONCE),
                    )
                  }
                >
                  <X size={16} />
                </IconButton>
              </li>
            ))}
            {shown.members.length === 0 && <li>{t('datasetMembers.nobody')}</li>}
          </ul>
          <label className="dsm-scope" htmlFor={id}>
            {t('datasetMembers.scope')}
            <span className="ds-choice">
              <select
                id={id}
                value={shown.accessScope}
                disabled={isBusy}
                aria-describedby={`${id}-charts`}
                onChange={({ target }) =>
                  void act('errUpdate', () =>
                    ask('PATCH /datasets/:dataset/access-scope', here, {
                      body: { accessScope: target.value as DatasetScope },
                      ...ONCE,
                    }),
                  )
                }
              >
                {SCOPES.map((scope) => (
                  <option key={scope} value={scope}>
                    {t(`datasetMembers.scope.${scope}`)}
                  </option>
                ))}
              </select>
            </span>
          </label>
          {shown.accessScope === 'MEMBERS' && (
            <small id={`${id}-charts`} className="dsm-note">
              {t('datasetMembers.emptyCharts')}
            </small>
          )}
        </div>
      )}
      {error && (
        <p className="dsm-error" role="alert">
          {error}
        </p>
      )}
    </QuietDialog>
  );
}
