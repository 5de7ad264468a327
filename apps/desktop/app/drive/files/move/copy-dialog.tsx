// Asks where a copy goes and what it is called.
import { type ReactNode, useId, useState } from 'react';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DestinationNode, DestinationPlace } from './destinations.ts';
import { folderMaker, MoveSheet } from './move-sheet.tsx';

export interface CopyDialogProps {
  /** The name that people read for the item. */
  name: string;
  /** What the copy is called unless the person says otherwise. */
  copyName: string;
  tree: readonly DestinationNode[];
  workspaceSlug: string;
  workspaceName: string;
  /** Where the item lies. */
  folder: string;
  makeFolder?(parentPath: string, name: string): Promise<string | null>;
  /**
   * Unlike the picker's place, `folderPath` is never null: the workspace's root arrives as its
   * slug.
   */
  onCopy(folderPath: string, name: string): void;
  onClose(): void;
}

/**
 * The name field is handed to MoveSheet as a child, so the name and the folder are settled by one
 * confirmation. `folder` follows the caller's convention, where the slug means the root, and is
 * turned into null for the sheet.
 */
export function CopyDialog(props: CopyDialogProps): ReactNode {
  const { workspaceSlug, workspaceName, folder, onClose } = props;
  const { t } = useTranslation();
  // `copyName` only fills the field at first; a later change of the prop doesn't overwrite what
  // was typed.
  const [name, setName] = useState(props.copyName);
  const fieldId = useId();
  // Closes first, then copies. A null place becomes the slug, and a name of nothing but spaces
  // falls back to `copyName`, so the copy isn't given a blank name from the field.
  const copyTo = (place: DestinationPlace): void => {
    onClose();
    props.onCopy(place ?? workspaceSlug, name.trim() || props.copyName);
  };
  return (
    <MoveSheet
      title={t('copyDialog.title', { name: props.name })}
      testId="copy-dialog"
      tree={props.tree}
      rootLabel={workspaceName || workspaceSlug}
      value={folder === workspaceSlug ? null : folder}
      confirmVerb={t('copyDialog.copyHere')}
      onMakeFolder={folderMaker(props.makeFolder, workspaceSlug)}
      onPick={copyTo}
      onCancel={onClose}
    >
      <div className="mv-fields">
        <QuietField label={t('copyDialog.name')} htmlFor={fieldId}>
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
      </div>
    </MoveSheet>
  );
}
