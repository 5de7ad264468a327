// Asks for the name of a new folder, where it goes, and who in the workspace sees it.
import { ChevronDown, Folder } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DestinationNode } from '../move/destinations.ts';
import { MoveSheet } from '../move/move-sheet.tsx';
import './new-folder-dialog.css';
import { placeName } from './place-name.ts';
import { type AccessScope, DEFAULT_NEW_SCOPE, ScopeOption } from './scope-rows.tsx';

/** What the person chose for a new item. `folder` is given only when it is another one than the dialog began with. */
export type SubmitNewItem = (
  name: string,
  prompt: string | undefined,
  template: string | undefined,
  scope: AccessScope | undefined,
  folder: string | undefined,
) => unknown;

export interface NewFolderDialogProps {
  /** The folder that it goes in; the workspace's slug for the root. */
  targetFolder: string;
  workspaceKind: string;
  workspaceRootLabel: string;
  workspaceSlug: string;
  availableFolderTree: readonly DestinationNode[];
  /** Of the target folder; none for the root. */
  parentAccessScope?: AccessScope | null;
  initialName?: string;
  onClose(): void;
  onSubmit: SubmitNewItem;
}

/**
 * Shows either the form or the folder picker in its place. Name, folder and scope live here, above
 * both, so they survive the trip to the picker and back. A finished submit doesn't close the
 * dialog here; that is left to the host.
 */
export function NewFolderDialog(props: NewFolderDialogProps): ReactNode {
  const { targetFolder, workspaceRootLabel, workspaceSlug, availableFolderTree, onClose } = props;
  const { t } = useTranslation();
  const [name, setName] = useState(props.initialName ?? '');
  // An empty target means the root, written as the slug. The prop counts only on the first render;
  // after that the picker decides.
  const [folder, setFolder] = useState(tidyPath(targetFolder) || workspaceSlug);
  const [scope, setScope] = useState(DEFAULT_NEW_SCOPE);
  const [isBusy, setBusy] = useState(false);
  const [isPicking, setPicking] = useState(false);
  // The create button stands in the footer, outside the form, and submits it through formId.
  const [fieldId, formId] = [useId(), useId()];

  // Repeats the expression that `folder` began with, so both sides are tidied alike. Going to
  // another folder and back to the first counts as unchanged.
  const isElsewhere = folder !== (tidyPath(targetFolder) || workspaceSlug);
  // The given parent scope describes the target folder alone, so it is dropped once another folder
  // is chosen.
  const settled = settledScope(props.workspaceKind, isElsewhere ? null : props.parentAccessScope);
  // The choice is offered only at the root: "ws" has one segment, "ws/A" has two. A settled scope
  // hides it there as well.
  const asksScope = !settled && segmentsOf(folder).length <= 1;

  const submit = async (event: FormEvent): Promise<void> => {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    // A name of blanks alone counts as none. The busy check keeps a second submit from asking for
    // the folder twice while the first is under way.
    if (!name.trim() || isBusy) return;
    setBusy(true);
    try {
      // SubmitNewItem expects a folder only when it differs from the one that the dialog began
      // with.
      const place = isElsewhere ? folder : undefined;
      // The arguments go by position, with undefined for the prompt. A settled scope beats the
      // person's choice. Waiting for the result keeps the button disabled until the host is done,
      // and a rejection must end in the catch below.
      await props.onSubmit(name.trim(), undefined, 'blank', settled ?? scope, place);
    } catch {
      // The host has told the person.
    } finally {
      // Also runs after a failure, so the person can try again with the name still in the field.
      setBusy(false);
    }
  };

  if (isPicking) {
    // Cancelling only returns to the form and keeps the folder chosen before. The root, a path of
    // one segment, goes to the picker as null and comes back from it as null.
    return (
      <MoveSheet
        title={t('newFolder.chooseTitle')}
        testId="choose-folder"
        tree={availableFolderTree}
        rootLabel={workspaceRootLabel}
        value={segmentsOf(folder).length > 1 ? folder : null}
        confirmVerb={t('newFolder.choose')}
        onCancel={() => setPicking(false)}
        onPick={(place) => {
          setPicking(false);
          setFolder(place ?? workspaceSlug);
        }}
      />
    );
  }
  return (
    <QuietDialog
      title={t('newFolder.title')}
      testId="new-folder"
      width={420}
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary type="submit" form={formId} disabled={!name.trim() || isBusy}>
            {t('newFolder.create')}
          </QuietPrimary>
        </>
      }
    >
      <form id={formId} onSubmit={submit}>
        <QuietField label={t('newFolder.name')} htmlFor={fieldId}>
          <input
            id={fieldId}
            className={quietInputClass}
            data-autofocus=""
            autoComplete="off"
            value={name}
            onFocus={(event) => event.target.select()}
            onChange={(event) => setName(event.target.value)}
          />
        </QuietField>
        <div className="nf-place">
          <span>{t('newFolder.place')}</span>
          <button type="button" data-testid="new-folder-place" onClick={() => setPicking(true)}>
            <Folder size={16} aria-hidden="true" />
            <span>{placeName(folder, availableFolderTree, workspaceRootLabel)}</span>
            <ChevronDown size={15} aria-hidden="true" />
          </button>
        </div>
        {asksScope && (
          <div className="sc-rows" role="radiogroup" aria-label={t('scopeChoice.title')}>
            <ScopeOption
              scope="OPEN"
              value={scope}
              name={t('scopeChoice.open', { workspace: workspaceRootLabel })}
              more={t('scopeChoice.openMeta', { workspace: workspaceRootLabel })}
              onChoose={setScope}
            />
            <ScopeOption
              scope="PRIVATE"
              value={scope}
              name={t('scopeChoice.private')}
              more={t('scopeChoice.privateMeta')}
              onChoose={setScope}
            />
          </div>
        )}
      </form>
    </QuietDialog>
  );
}

/** The scope that a new folder has whatever the person chose; null when it is theirs to choose. */
export function settledScope(
  workspaceKind: string,
  parentAccessScope: AccessScope | null | undefined,
): AccessScope | null {
  // The kind of workspace comes first: "PERSONAL" gives "PRIVATE" even below an "OPEN" parent. In
  // other kinds the new folder takes its parent's scope, and without one the result is null, which
  // lets the dialog ask at the root.
  return workspaceKind === 'PERSONAL' || workspaceKind === 'LOCAL' ? 'PRIVATE' : (parentAccessScope ?? null);
}
