// Beside the share button: the open page is on the web. When it has changed since, one press shows everybody the new one.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { PublishedLink } from '../../exports/published-link.ts';
import type { LiveUpdate } from '../../publishing/published/use-live-update.ts';
import './live-sign.css';

interface LiveSignProps {
  link: PublishedLink & { state: 'live' };
  /** Null for those who may not publish. */
  update: LiveUpdate | null;
}

export function LiveSign({ link, update }: LiveSignProps): ReactNode {
  const { t } = useTranslation();
  const { url, visibility, changed } = link;
  return (
    <div className="ls-sign">
      <a
        className="ls-live"
        href={url}
        target="_blank"
        rel="noopener noreferrer"
        data-testid="page-live"
        title={t(visibility === 'unlisted' ? 'editorBar.liveUnlisted' : 'editorBar.liveHint')}
      >
        <span className="ls-dot" aria-hidden="true" />
        <span className="ls-word">{t('editorBar.live')}</span>
      </a>
      {update && (changed || update.updating) && (
        <button
          type="button"
          className="ls-update"
          data-testid="update-live"
          title={t('editorBar.updateHint')}
          aria-disabled={update.updating}
          // Pressing it leaves the caret where it is in the page.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => void update.run()}
        >
          {t(update.updating ? 'editorBar.updating' : 'editorBar.update')}
        </button>
      )}
    </div>
  );
}
