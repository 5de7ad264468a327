// Asks for the name under which a folder is kept as it is now.
import { type ReactNode, useId, useState } from 'react';
import { keepUnsentText, useUnsentText } from '../../core/form/unsent-text.ts';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { getSnapshotTarget, handleCreateSnapshot, type SnapshotRequest } from './take-snapshot.ts';

export function SnapshotScreen({ about, onClose }: OverlayProps<SnapshotRequest>): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  // The key is worked out once, on the first render, so a change of the folder in view cannot
  // switch the field under what is being typed. The folder 'w/fair' gives 'version w/fair', and
  // each folder thus has an unsent name of its own.
  const [field] = useState(() => `version ${about.folderPath ?? getSnapshotTarget()}`);
  const [name, setName] = useUnsentText(field);
  const [isBusy, setBusy] = useState(false);
  // A name of spaces alone does not count, and a running request blocks a second one.
  const canKeep = name.trim() !== '' && !isBusy;

  /** After a failure the dialog stays, with the name; closed before, it has that again the next time. */
  const keep = async (): Promise<void> => {
    setBusy(true);
    // Without a folder in the request, undefined goes on and handleCreateSnapshot looks up the
    // folder in view by itself, at this moment.
    const isKept = await handleCreateSnapshot(name.trim(), about.folderPath);
    setBusy(false);
    if (!isKept) return;
    // The unsent text outlives the dialog, so it has to be emptied here, or the name of the kept
    // version would stand in the field at the next opening.
    keepUnsentText(field, '');
    onClose();
    about.onKept?.();
  };
  return (
    <QuietDialog
      title={t('snapshot.title')}
      subtitle={t('snapshot.lede')}
      testId="create-snapshot"
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary type="submit" form={id} disabled={!canKeep} aria-busy={isBusy}>
            {t('snapshot.keep')}
          </QuietPrimary>
        </>
      }
    >
      <form
        id={id}
        onSubmit={(event) => {
          // The browser would otherwise send the form itself and load a new page. The check of
          // canKeep holds for a submit that does not come from the button, too.
          event.preventDefault();
          if (canKeep) void keep();
        }}
      >
        <QuietField label={t('snapshot.name')} htmlFor={`${id}-name`}>
          <input
            id={`${id}-name`}
            className={quietInputClass}
            data-autofocus=""
            autoComplete="off"
            maxLength={200}
            placeholder={t('snapshot.example')}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </QuietField>
      </form>
    </QuietDialog>
  );
}
