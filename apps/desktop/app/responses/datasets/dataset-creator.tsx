// A new dataset for a page, with the people of its folder who may use it at once.

import { type FormEvent, type ReactNode, useEffect, useId, useState } from 'react';
import type { DatasetRole } from '#shared/service/datasets.ts';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { errText, reasonFor } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { RoleChoice } from './role-choice.tsx';
import { type FolderMember, type SuggestedMember, suggestedMembers } from './suggested-members.ts';
import './datasets.css';

/** Where a new dataset goes. */
export interface DatasetPlace {
  /** The folder's own: the person may work in several. */
  workspaceId: string;
  /**
   * An empty id is allowed for: readSuggestions then returns no people without a request, while
   * the id still goes into the create request as it is.
   */
  folderId: string;
  /** The page that it is made for. */
  pageId: string | null;
}

export interface DatasetCreatorProps {
  /**
   * Keep this object stable between renders. The effect that reads the suggestions depends on its
   * identity, so a new object with equal ids starts another read, and its result replaces the
   * ticks and roles chosen so far.
   */
  place: DatasetPlace;
  /**
   * Called after the dataset exists and each ticked person has been tried, even when some of those
   * additions failed.
   */
  onCreated(dataset: { id: string }): void;
  onClose(): void;
}

/**
 * Spread into each request here. A create request that was repeated after a lost answer could
 * leave two datasets behind.
 */
const ONCE = { noRetry: true, silent: true };
/**
 * The input applies this to the raw text, before trimming: 118 letters and two spaces fill it,
 * although 118 are sent.
 */
const LONGEST_NAME = 120;
const log = createLogger('datasets');

/**
 * Holds the form's state and makes the dataset in two stages: first the dataset itself, then one
 * membership request for each ticked person. Suggestions load on their own, so the name can be
 * typed and sent before they arrive.
 */
export function DatasetCreator({ place, onCreated, onClose }: DatasetCreatorProps): ReactNode {
  const { t } = useTranslation();
  // The submit button sits in the dialog's footer, outside the form element, and reaches it
  // through this id. The name field derives its own id from it.
  const id = useId();
  const [name, setName] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Null until the suggestions are read. Null and an empty list both hide the people section, and
  // create treats null as nobody to add.
  const [people, setPeople] = useState<readonly SuggestedMember[] | null>(null);
  useEffect(() => {
    // Belongs to one run of the effect. The cleanup clears it, so a slow answer for an earlier
    // place can't overwrite the people of the current one, nor set state after unmounting.
    let isWanted = true;
    void readSuggestions(place).then((found) => isWanted && setPeople(found));
    return () => {
      isWanted = false;
    };
  }, [place]);
  // Changes one person by id and leaves the others as the same objects. It works from the latest
  // state, so quick clicks don't undo each other, and null stays null.
  const change = (userId: string, next: Partial<SuggestedMember>): void =>
    setPeople((all) => all?.map((one) => (one.userId === userId ? { ...one, ...next } : one)) ?? null);

  const create = async (event: FormEvent): Promise<void> => {
    // Without this the browser would submit the form itself and load a new document.
    event.preventDefault();
    // Spaces alone don't count as a name, and a second submit during the first is dropped, which
    // keeps one form from making two datasets.
    if (!name.trim() || isBusy) return;
    setBusy(true);
    setError(null);
    const { workspaceId, folderId, pageId: createdFromPageId } = place;
    const wish = { name: name.trim(), folderId, workspaceId, createdFromPageId };
    let made: { id: string };
    try {
      // This request alone decides whether creating failed. The additions below need the id that
      // it returns.
      made = await ask('POST /datasets', {}, { body: wish, ...ONCE });
    } catch (failure) {
      // The dialog stays open with the name and ticks untouched, so the person can simply submit
      // again.
      setError(reasonFor(failure, t('datasetCreator.failed')));
      return setBusy(false);
    }
    // One request at a time, in the order shown. With Ada and Leo ticked and Ida not, two requests
    // go out, Ada's before Leo's.
    for (const { userId, dsRole, included } of people ?? []) {
      // Whoever couldn't be added can be added later.
      if (!included) continue;
      const given = { body: { userId, role: dsRole }, ...ONCE };
      // The failure is swallowed for each person separately, so one refusal neither stops the rest
      // nor hides that the dataset was made.
      await ask('POST /datasets/:dataset/members', { dataset: made.id }, given).catch(() => {});
    }
    // The busy flag stays set here, so the form can't be submitted again while the owner takes it
    // away.
    onCreated(made);
  };

  return (
    <QuietDialog
      title={t('datasetCreator.title')}
      subtitle={t('datasetCreator.lede')}
      testId="dataset-creator"
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary
            type="submit"
            form={id}
            disabled={!name.trim() || isBusy}
            aria-busy={isBusy || undefined}
          >
            {t('datasetCreator.create')}
          </QuietPrimary>
        </>
      }
    >
      <form id={id} onSubmit={(event) => void create(event)}>
        <QuietField label={t('datasetCreator.name')} htmlFor={`${id}-name`}>
          <input
            id={`${id}-name`}
            className={quietInputClass}
            data-autofocus=""
            dir="auto"
            maxLength={LONGEST_NAME}
            placeholder={t('datasetCreator.nameHint')}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        </QuietField>
        {error && (
          <p className="dsm-error" role="alert">
            {error}
          </p>
        )}
        {people && people.length > 0 && (
          <fieldset className="dsm-people">
            <legend>{t('datasetCreator.people')}</legend>
            <ul>
              {people.map(({ userId, displayName, email, avatarUrl, included, dsRole }) => (
                <li key={userId}>
                  <label>
                    <input
                      type="checkbox"
                      checked={included}
                      onChange={({ target }) => change(userId, { included: target.checked })}
                    />
                    <UserAvatar name={displayName || email} avatarUrl={avatarUrl} decorative />
                    <span dir="auto">{displayName || email}</span>
                  </label>
                  <RoleChoice
                    role={dsRole}
                    label={t('datasetMembers.roleOf', { name: displayName || email })}
                    disabled={!included}
                    onChoose={(role: DatasetRole) => change(userId, { dsRole: role })}
                  />
                </li>
              ))}
            </ul>
          </fieldset>
        )}
      </form>
    </QuietDialog>
  );
}

/**
 * Reads the folder's members and then the person's own id, and leaves the choice of people and
 * roles to suggestedMembers. Suggestions are optional, so a failed request gives an empty list and
 * the form works without them.
 */
async function readSuggestions({ workspaceId, folderId }: DatasetPlace): Promise<SuggestedMember[]> {
  if (!folderId) return [];
  // Both ids are encoded because a slash or question mark inside one would otherwise change the
  // path.
  const folder = `/workspaces/${encodeURIComponent(workspaceId)}/folders/${encodeURIComponent(folderId)}`;
  try {
    const members = await apiFetch<FolderMember[]>('GET', `${folder}/members`, undefined, ONCE);
    // The own id lets suggestedMembers tell the person who is creating apart from the others. If
    // this request fails, the members already read are dropped too.
    const own = await apiFetch<{ id?: string }>('GET', '/auth/me', undefined, ONCE);
    return suggestedMembers(members, own.id);
  } catch (error) {
    // Nothing is shown to the person, so the log is the one trace of this. The reason is cut to
    // 100 characters.
    log.warn('suggested-members load failed', errText(error, 'no reason given').slice(0, 100));
    return [];
  }
}
