// Sends people the address of something that is on the web.

import { Globe, X } from 'lucide-react';
import { type FormEvent, type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { mailProblem } from '../../core/account/mail-problem.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { isAddress, recipientsOf } from './published-recipients.ts';
import './share-published-overlay.css';

/**
 * The overlay only shows what these say: `isDirty` brings up a notice but doesn't stop the
 * sending, and the request takes its content from `folder`, `folderName` and `filePath`.
 */
export interface SharePublishedOverlayProps {
  /** The folder's route: "/workspaces/:workspace/folders/:folder". */
  /** What names the folder in a route. */
  folder: { workspace: string; folder: string };
  folderName: string;
  /** A page of the folder that may be published alone. */
  filePath?: string;
  /** It has changes that people don't see yet. */
  isDirty: boolean;
  /**
   * Reached only from the button in the notice for unseen changes. Sending neither calls it nor
   * waits for it.
   */
  onPublishNow(): void;
  /**
   * Called when the dialog is dismissed and also after a successful send. A failed send doesn't
   * call it.
   */
  onClose(): void;
}

const log = createLogger('share-published');

export function SharePublishedOverlay(props: SharePublishedOverlayProps): ReactNode {
  const { folder, folderName, filePath, isDirty, onPublishNow, onClose } = props;
  const { t } = useTranslation();
  const id = useId();
  // Trimmed, lower-case addresses without duplicates, in the order they were added. Each one is
  // also the React key of its chip, so a duplicate would break the list.
  const [added, setAdded] = useState<string[]>([]);
  // Text that hasn't become a chip yet. `send` counts it too, so the last address needs no
  // separator after it.
  const [typed, setTyped] = useState('');
  const [busy, setBusy] = useState(false);

  /** Answers whether what was typed is an address, which is in the list now. */
  const add = (text: string): boolean => {
    const address = text.trim().toLowerCase();
    if (!isAddress(address)) return false;
    // The update must start from the latest list, because a paste calls `add` several times before
    // the next render. Starting from `added` of this render, only the last pasted address would
    // remain. The Set keeps the earlier place of a duplicate.
    setAdded((all) => [...new Set([...all, address])]);
    setTyped('');
    return true;
  };
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>): void => {
    // In an empty field, Backspace has no letter to delete, so it takes away the last chip. On an
    // empty list, `slice` changes nothing.
    if (event.key === 'Backspace' && typed === '') setAdded((all) => all.slice(0, -1));
    const ends = [' ', ',', ';'].includes(event.key) || (event.key === 'Enter' && typed.trim() !== '');
    // The key is swallowed only if an address was added, which keeps the separator out of the
    // emptied field and Enter from submitting. After "ada", a space is typed as usual, and Enter
    // submits, so that `send` can name the problem.
    if (ends && add(typed)) event.preventDefault();
  };
  const send = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    // A second submit while the request is running would mail the same people again.
    if (busy) return;
    const emails = recipientsOf(added, typed);
    // Text that is no address doesn't count here: with no chips and "nobody" typed, the list is
    // empty and this message comes, not the one about a wrong address.
    if (emails.length === 0) {
      showToast(t('sharePublished.addAtLeastOne'), { kind: 'error', code: 'form_validation' });
      return;
    }
    // Nobody is left out unnoticed.
    if (typed.trim() && !isAddress(typed.trim())) {
      // `recipientsOf` drops such text silently. With one chip and "cleo@x" typed, the list holds
      // one address, and without this stop the mail would go out without Cleo.
      showToast(t('shareLink.errors.email'), { kind: 'error', code: 'form_validation' });
      return;
    }
    // Checked last, with the final number of recipients. Whatever text comes back is shown as it
    // is and stops the sending.
    const problem = mailProblem(t, emails.length);
    if (problem) {
      showToast(problem, { kind: 'error', code: 'form_validation' });
      return;
    }
    setBusy(true);
    try {
      // Spreading an undefined or empty `filePath` adds nothing, so `file` is missing from the
      // body when the whole folder is meant.
      const body = { emails, siteName: folderName, ...(filePath && { file: filePath }) };
      // A repeated request could mail everybody twice, so a failure is left to the person to try
      // again; the toast in the `catch` tells them.
      const options = { noRetry: true, silent: true };
      const route = 'POST /workspaces/:workspace/folders/:folder/publish/share';
      const answer = await ask(route, folder, { body, ...options });
      // The service's own number wins. Without one, the addresses asked for are counted, so three
      // recipients read as three sent.
      const count = answer?.sent ?? emails.length;
      showToast(t(count === 1 ? 'sharePublished.sentOne' : 'sharePublished.sent', { count }), {
        kind: 'success',
      });
      // Closing waits for the answer, so after a failure the chips and the text are still there
      // for another attempt.
      onClose();
    } catch (error) {
      log.warn('[share-published] send failed', errText(error, String(statusOf(error))));
      showToast(t('sharePublished.sendFailed'), { kind: 'error', code: 'share_failed' });
    } finally {
      // Runs after success and failure alike; otherwise a failed send would leave the field
      // read-only and the form blocked.
      setBusy(false);
    }
  };

  return (
    <QuietDialog
      title={t('sharePublished.title', { name: folderName })}
      subtitle={t('sharePublished.lede')}
      testId="share-published"
      onClose={onClose}
      footer={
        <Button look="primary" type="submit" form={id} busy={busy} testId="send-published">
          {t('sharePublished.send')}
        </Button>
      }
    >
      {isDirty && (
        <p className="shp-dirty">
          <Globe size={18} aria-hidden="true" />
          <span>{t('sharePublished.dirty')}</span>
          <Button look="outline" onClick={onPublishNow}>
            {t('sharePublished.publishNow')}
          </Button>
        </p>
      )}
      <form id={id} onSubmit={(event) => void send(event)}>
        <label className="shp-to ds-field">
          {added.map((address) => (
            <span key={address} className="shp-address">
              {address}
              <IconButton
                label={t('sharePublished.remove', { email: address })}
                onClick={() => setAdded((all) => all.filter((one) => one !== address))}
              >
                <X size={14} />
              </IconButton>
            </span>
          ))}
          <input
            data-autofocus=""
            inputMode="email"
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
            aria-label={t('sharePublished.to')}
            placeholder={added.length ? '' : t('sharePublished.to')}
            readOnly={busy}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
            onPaste={(event) => {
              const text = event.clipboardData.getData('text');
              // Mail programs copy people as "Ada L. <ada@x.test>".
              const all = text.split(/[\s,;<>]+/).filter(isAddress);
              // Without an address in it, or when the text is just one address, the browser pastes
              // as usual, so the person can still edit it in the field.
              if (all.length === 0 || all[0] === text.trim()) return;
              event.preventDefault();
              for (const address of all) add(address);
            }}
            onKeyDown={onKeyDown}
          />
        </label>
      </form>
    </QuietDialog>
  );
}
