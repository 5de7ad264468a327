// Copies a page of this computer into a workspace of the service. Unlike a private copy it isn't sealed, and this says so.
import { LockOpen } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { CloudCopyAnswer } from '#shared/shell/shell-capabilities.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './private-share.css';
import { useProblem } from '../../core/service/use-problem.ts';

/**
 * The caller closes the dialog after a success, through onCopied; this component itself calls
 * onClose only for the dialog's own closing.
 */
export interface CopyToWorkspaceProps {
  name: string;
  workspaces: readonly { slug: string; name: string }[];
  /**
   * It may reject as well as answer: a rejection is shown just like an answer with the error
   * 'failed'.
   */
  copy(slug: string): Promise<CloudCopyAnswer>;
  /** `leftOut` names the files beside the page that are too large to go along. */
  onCopied(slug: string, leftOut: readonly string[]): void;
  onClose(): void;
}

/**
 * Errors that have words of their own. An error that isn't a key here gets
 * 'privateShare.copyFailed' where it is looked up, so a new one needs an entry only if it should
 * say more.
 */
const REASONS: Readonly<Record<string, string>> = {
  'signed-out': 'privateShare.signedOut',
  'too-large': 'privateShare.copyTooLarge',
};

export function CopyToWorkspace(props: CopyToWorkspaceProps): ReactNode {
  const { name, workspaces, copy, onCopied, onClose } = props;
  const { t } = useTranslation();
  // The first workspace is chosen from the start. With no workspaces the slug is empty, which
  // keeps the button disabled.
  const [slug, setSlug] = useState(workspaces[0]?.slug ?? '');
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useProblem();
  const go = async (): Promise<void> => {
    setBusy(true);
    setError('');
    // The rejection is turned into an answer so that the lines below run in either case. Otherwise
    // the button would stay busy and no reason would appear.
    const answer = await copy(slug).catch((): CloudCopyAnswer => ({ ok: false, error: 'failed' }));
    // After a success isBusy stays true, because the caller takes over from here. A missing
    // leftOut is passed on as an empty list.
    if (answer.ok) return onCopied(slug, answer.leftOut ?? []);
    setError(t(REASONS[answer.error] ?? 'privateShare.copyFailed'));
    setBusy(false);
  };
  return (
    <QuietDialog
      title={t('privateShare.copyTitle', { name })}
      testId="copy-to-workspace"
      onClose={onClose}
      footer={
        <Button look="primary" busy={isBusy} disabled={!slug} onClick={() => void go()}>
          {t('privateShare.copyHere')}
        </Button>
      }
    >
      <p className="ps-open">
        <LockOpen size={17} aria-hidden="true" />
        <span>{t('privateShare.notSealed')}</span>
      </p>
      <div className="ps-spaces" role="radiogroup" aria-label={t('privateShare.workspace')}>
        {workspaces.map((workspace, place) => (
          <label key={workspace.slug}>
            <input
              type="radio"
              name="workspace"
              data-autofocus={place === 0 ? '' : undefined}
              checked={workspace.slug === slug}
              onChange={() => setSlug(workspace.slug)}
            />
            <span dir="auto">{workspace.name}</span>
          </label>
        ))}
      </div>
      <p className="ps-problem" role="alert">
        {error}
      </p>
    </QuietDialog>
  );
}
