// The join link of the workspace, and what people read who have joined with it.

import { type Dispatch, type FormEvent, type ReactNode, type SetStateAction, useId, useState } from 'react';
import type { WorkspaceAccess } from '#shared/service/workspace-admin.ts';
import { chooseFiles } from '../../../core/host/choose-files.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietField } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { Disclosure, Row, Section } from '../../../core/kit/rows/rows.tsx';
import { apiResourceUrl } from '../../../core/service/api-address.ts';
import { ask } from '../../../core/service/ask.ts';
import { linkForOthers } from '../../../core/service/link-for-others.ts';
import { reasonFor } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { prepareImageUpload } from '../../../drive/files/image-upload.ts';
import { pictureProblem } from '../picture-problem.ts';
import { useNoteUnsaved } from '../use-note-unsaved.ts';
import { CopyLinkButton } from './copy-button.tsx';
import type { AccessDoor } from './use-access.ts';
import '../forms.css';

/**
 * Shows the join link of a workspace, or a button to create it, and a folded editor for what
 * people see after joining. The typed texts live in JoinLink, and ConfirmationEditor only reads
 * and changes them through its props. Creating the link uses the door's shared `run`, while the
 * editor has a `run` and a `busy` of its own. Texts and picture are stored by separate requests,
 * each followed by a reload of the access settings.
 */
const PICTURE_SIDE = 720;

export interface JoinLinkProps {
  door: AccessDoor;
  /** Hears whether the texts for people who join were changed and not saved. */
  onUnsaved(isUnsaved: boolean): void;
}

export function JoinLink({ door, onUnsaved }: JoinLinkProps): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  /** They stay while the editor is folded away. */
  const [typed, setTyped] = useState<Texts | null>(null);
  // Any typing counts as unsaved, even if the texts end up as they were, because only a save sets
  // `typed` back to null.
  useNoteUnsaved(typed !== null, onUnsaved);
  const { access, busy, here, run, show } = door;
  const { joinCode, joinUrl } = access;
  // A ready joinUrl wins; otherwise the link is built from the code, so "abc" becomes the link for
  // /join/abc. With neither, this is falsy and the button to enable the link is drawn instead.
  const link = joinUrl ?? (joinCode && linkForOthers(`/join/${joinCode}`));
  const enable = () =>
    run(async () => {
      const enabling = ask('POST /workspaces/:workspace/join-link/enable', here, { noRetry: true });
      const { joinCode, joinUrl } = await enabling;
      show({ joinCode, joinUrl });
      // Opens the editor once there is a link, as the texts in it are for the people who use that
      // link. A failed request doesn't get this far.
      setOpen(true);
    }, 'access.failed');

  return (
    <Section title={t('access.joinLink')} testId="join-link">
      <Row
        title={link ? <span dir="ltr">{link}</span> : t('access.noJoinLink')}
        sub={t('access.joinLinkSub')}
        control={
          link ? (
            <CopyLinkButton link={link} />
          ) : (
            <Button look="outline" disabled={busy} onClick={() => void enable()}>
              {t('access.enableLink')}
            </Button>
          )
        }
      />
      <Disclosure
        title={t('access.confirmation')}
        sub={t('access.confirmationSub')}
        action={t('access.confirmationEdit')}
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
      >
        <ConfirmationEditor door={door} typed={typed} onType={setTyped} />
      </Disclosure>
    </Section>
  );
}

/**
 * The picture isn't among them, since it is uploaded as soon as it is chosen and never waits for
 * the save button.
 */
type Texts = Pick<WorkspaceAccess['confirmation'], 'message' | 'linkUrl' | 'linkLabel'>;

interface EditorProps {
  door: AccessDoor;
  /** Null while it is as it was saved. */
  typed: Texts | null;
  onType: Dispatch<SetStateAction<Texts | null>>;
}

/** It may be saved while something else of the panel is on its way. */
function ConfirmationEditor({ door, typed, onType }: EditorProps): ReactNode {
  const { access, here, reload } = door;
  const { t } = useTranslation();
  const id = useId();
  const { message, linkUrl, linkLabel, imageUrl } = access.confirmation;
  // Typed texts win over the saved ones, so a reload started by another section or by a picture
  // doesn't overwrite them.
  const texts = typed ?? { message, linkUrl, linkLabel };
  const [busy, setBusy] = useState(false);
  // Passes on all three texts even when one changes, as the save sends `typed` whole. With "Hi"
  // saved as the message, typing a link label gives an object that still holds "Hi".
  const change = (part: Partial<Texts>): void => onType({ ...texts, ...part });
  const run = async (work: () => Promise<void>): Promise<void> => {
    if (busy) return;
    setBusy(true);
    try {
      await work();
    } catch (error) {
      // Problems with a picture have words of their own; for anything else pictureProblem gives
      // nothing and reasonFor finds the text, with the general one to fall back on.
      showToast(pictureProblem(error, t) ?? reasonFor(error, t('access.saveFailed')), { kind: 'error' });
    } finally {
      setBusy(false);
    }
  };
  const save = (event: FormEvent): void => {
    event.preventDefault();
    void run(async () => {
      const given = { body: texts, noRetry: true };
      await ask('PATCH /workspaces/:workspace/join-confirmation', here, given);
      // Has to come before `typed` is cleared, or the fields would jump back to the old texts
      // until the new ones arrive. Each keystroke makes a new object, so the comparison by
      // identity below notices even one more letter.
      await reload();
      // What was typed meanwhile isn't saved yet.
      onType((now) => (now === typed ? null : now));
      showToast(t('access.confSaved'), { kind: 'success' });
    });
  };
  const upload = async (): Promise<void> => {
    // Closing the chooser without a file leaves `file` undefined and ends here. The chooser opens
    // outside `run`, so the form isn't busy while it is open.
    const [file] = await chooseFiles({ accept: 'image/*' });
    if (!file) return;
    await run(async () => {
      // Done inside `run`, so a picture that can't be prepared ends in a toast just like a failed
      // upload.
      const body = await prepareImageUpload(file, { mode: 'contain', max: PICTURE_SIDE });
      await ask('POST /workspaces/:workspace/join-confirmation/image', here, { body, noRetry: true });
      await reload();
    });
  };

  return (
    <form className="wss-form" onSubmit={save}>
      <QuietField label={t('access.confMessage')} htmlFor={id}>
        <textarea
          id={id}
          className="ds-field"
          dir="auto"
          rows={3}
          value={texts.message}
          onChange={(event) => change({ message: event.target.value })}
        />
      </QuietField>
      <label>
        {t('access.confLink')}
        <input
          className="ds-field"
          type="url"
          dir="ltr"
          placeholder="https://"
          value={texts.linkUrl}
          onChange={(event) => change({ linkUrl: event.target.value })}
        />
      </label>
      <label>
        {t('access.confLinkLabel')}
        <input
          className="ds-field"
          dir="auto"
          value={texts.linkLabel}
          onChange={(event) => change({ linkLabel: event.target.value })}
        />
      </label>
      {imageUrl && <img className="acc-picture" src={apiResourceUrl(imageUrl)} alt={t('access.confPicture')} />}
      <div className="wss-buttons">
        <Button look="primary" type="submit" busy={busy} disabled={!typed}>
          {t('common.save')}
        </Button>
        <Button disabled={busy} onClick={() => void upload()}>
          {t(imageUrl ? 'access.confOtherPicture' : 'access.confAddPicture')}
        </Button>
      </div>
    </form>
  );
}
