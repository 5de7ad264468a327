// Puts one page on the web that lies beside the workspace's folders, or takes it back.

import { ArrowUpRight, Code } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { friendlyFileName } from '../../drive/model/page-names.ts';
import { shareableUrl } from '../../exports/published-link.ts';
import { Check, Info, Note, Warn } from '../setup/publish-setup-panel.tsx';
import { PublishSheet } from '../setup/publish-sheet.tsx';
import { announcePublishChanged } from './announce.ts';
import { LinkIcon } from './published-panel.tsx';
import { splitAddress } from './site-address.ts';
import { useCopied } from './use-copied.ts';
import './publish.css';

export interface RootFilePublishOverlayProps {
  wsSlug: string;
  file: string;
  /** Writes what was typed last. False when it can't be saved. */
  save(): Promise<boolean>;
  /** Gets a new address. */
  onPublished?(url: string): void;
  /**
   * Also called by the main button, once a page has just been published and that button reads as
   * done.
   */
  onClose(): void;
}

const log = createLogger('root-publish');

/**
 * Asks once for the state of the page and then keeps it in `live`, which `change` overwrites after
 * each success without asking again. Title, buttons and notes all follow from `live`, `isNew` and
 * `isBusy`.
 */
export function RootFilePublishOverlay(props: RootFilePublishOverlayProps): ReactNode {
  const { wsSlug, file, save, onPublished, onClose } = props;
  const { t } = useTranslation();
  /** Null until the service has answered; `published` is null when it couldn't be asked. */
  const [live, setLive] = useState<{ published: boolean | null; url: string | null } | null>(null);
  // True only after a successful publish in this sheet, not for a page that was live already.
  // Taking the page back clears it.
  const [isNew, setNew] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const { isCopied, copy } = useCopied('root-publish');
  // Used in the title and as the text of the copied HTML link.
  const name = friendlyFileName(file, true, t, `${wsSlug}/${file}`);

  useEffect(() => {
    // Belongs to one run of the effect. Once the file changes or the sheet closes, a late answer
    // finds it false and is dropped, so it can't overwrite the state of another file.
    let isWanted = true;
    const given = { query: { file }, silent: true };
    // An empty answer counts as not published. A failed request gives null instead of false, which
    // keeps the button for taking the page back and brings up the warning.
    ask('GET /workspaces/:workspace/publish-root/file', { workspace: wsSlug }, given).then(
      (answer) => isWanted && setLive({ published: answer?.status === 'PUBLISHED', url: answer?.url ?? null }),
      () => isWanted && setLive({ published: null, url: null }),
    );
    return () => {
      isWanted = false;
    };
  }, [wsSlug, file]);

  // Publishes with POST and takes back with DELETE, on the same route with the same body. Each
  // failure, also a failed save, is thrown to the one catch below, which logs it and shows a
  // toast; callers get no rejection and can ignore the promise.
  async function change(method: 'POST' | 'DELETE'): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    try {
      // Saving comes first, or the service would publish the page without what was typed last. A
      // save that rejects is treated like one that returns false. Taking back needs no save.
      if (method === 'POST' && !(await save().catch(() => false))) throw new Error('not saved');
      const given = { body: { file }, silent: true };
      // `as const` keeps the type a pair of exact route names; otherwise it would widen to any
      // string.
      const route = `${method} /workspaces/:workspace/publish-root/file` as const;
      const answer = await ask(route, { workspace: wsSlug }, given);
      // An answer can arrive and still not report success, so it is checked before any state
      // changes.
      if (answer?.success !== true) throw new Error(answer?.message ?? 'no success');
      // Null after taking back, and also when a publish brings no address. The address block then
      // disappears and `onPublished` isn't called.
      const url = (method === 'POST' && answer.url) || null;
      setLive({ published: method === 'POST', url });
      setNew(method === 'POST');
      showToast(t(method === 'POST' ? 'rootPublish.published' : 'publish.unpublishedFile'), {
        kind: 'success',
      });
      if (url) onPublished?.(url);
      // Runs after both directions, and only after success.
      announcePublishChanged();
    } catch (error) {
      log.error(method === 'POST' ? '[publish] failed' : '[unpublish] failed', reasonOf(error));
      showToast(t('rootPublish.failed'), { kind: 'error', code: 'publish_failed' });
    } finally {
      // Also runs after a failure, so that the buttons can be used for another try.
      setBusy(false);
    }
  }

  // The defaults replace only undefined. Before the first answer `published` is therefore false,
  // but a null from a failed request stays null and remains distinct from it.
  const { published = false, url = null } = live ?? {};
  const { host, path } = splitAddress(url ?? '');
  // The order matters. Right after publishing, `isNew` and `published` are both true, and "done"
  // has to win, because the button then closes the sheet. An unknown state gives "publish".
  const step = isBusy ? 'publishing' : isNew ? 'done' : published ? 'update' : 'publish';
  // While the first answer is awaited, the main button is disabled and the one for taking back is
  // absent. If the state is unknown both can be used, since the page may be live.
  return (
    <PublishSheet
      over={t('publish.overPage')}
      title={t(published ? 'publish.titleLive' : 'publish.title', { name })}
      onClose={onClose}
      resetKey={published}
      testId="root-publish-overlay"
      footer={
        <>
          {published !== false && (
            <QuietGhost data-start="" disabled={isBusy} onClick={() => void change('DELETE')}>
              {t('publish.unpublish')}
            </QuietGhost>
          )}
          <QuietPrimary
            disabled={isBusy || !live}
            onClick={() => (isNew ? onClose() : void change('POST'))}
            data-testid="publish-now"
          >
            {t(`publish.${step}`)}
          </QuietPrimary>
        </>
      }
    >
      {url && (
        <div className="pb-address">
          <a
            className="pb-url"
            href={url}
            target="_blank"
            rel="noopener noreferrer"
            dir="ltr"
            data-testid="published-url"
          >
            <span>{host}</span>
            <strong>{path}</strong>
          </a>
          <div className="pb-actions">
            <Button look="primary" onClick={() => void copy(shareableUrl(url))}>
              {isCopied ? <Check /> : <LinkIcon />}
              {t(isCopied ? 'publish.copied' : 'publish.copyLink')}
            </Button>
            <Button look="outline" onClick={() => void copy(linkMarkup(url, name))}>
              <Code size={16} aria-hidden="true" />
              {t('rootPublish.copyHtml')}
            </Button>
            <Button look="outline" onClick={() => window.open(url, '_blank', 'noopener,noreferrer')}>
              <ArrowUpRight size={16} aria-hidden="true" />
              {t('publish.open')}
            </Button>
          </div>
        </div>
      )}
      {published === null && (
        <Note icon={<Warn />} tone="warn">
          {t('publish.statusUnknown')}
        </Note>
      )}
      {isNew ? (
        <Note icon={<Check />} tone="good">
          {t('rootPublish.isLive')}
        </Note>
      ) : (
        <Note icon={<Info />}>{t(published ? 'rootPublish.updateSub' : 'rootPublish.lede')}</Note>
      )}
    </PublishSheet>
  );
}

/** A link to the page, for another website. */
function linkMarkup(url: string, name: string): string {
  // Building a real element leaves the escaping to the browser: a page called "Tea & cake" is
  // written as "Tea &amp; cake", and quotes in the address can't end the attribute early. The
  // element is never put into the document.
  const link = document.createElement('a');
  link.href = url;
  link.textContent = name;
  return link.outerHTML;
}

function reasonOf(error: unknown): unknown {
  // Of a service error only the status is logged. The errors thrown in `change` carry their reason
  // as a message, such as "not saved".
  return error instanceof ApiError ? { status: error.status } : (error as Error).message;
}
