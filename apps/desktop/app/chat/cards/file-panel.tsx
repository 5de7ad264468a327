// Shows a file of a conversation beside it.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { FileContentViewer } from '../../drive/viewer/file-content-viewer.tsx';
import { readBytes, textOf } from '../../drive/viewer/read-file.ts';
import { useFile } from '../../drive/viewer/renderers/use-file.ts';
import { ViewerSpinner } from '../../drive/viewer/viewer-cards.tsx';
import { MarkdownDoc } from '../markdown/chat-markdown.tsx';
import './cards.css';

export function FilePanel({ artifact, onClose }: { artifact: ChatArtifact; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLElement>(null);
  useEffect(() => {
    const before = document.activeElement;
    frame.current?.focus({ preventScroll: true });
    return () => {
      if (before instanceof HTMLElement) before.focus({ preventScroll: true });
    };
  }, []);
  return (
    <aside
      ref={frame}
      className="cht-panel"
      aria-label={artifact.name}
      tabIndex={-1}
      data-testid="chat-file"
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || event.defaultPrevented) return;
        event.stopPropagation();
        onClose();
      }}
    >
      {/\.(?:md|markdown)$/i.test(artifact.name) ? (
        <section className="fv">
          <header className="cht-panel-bar">
            <h2 dir="auto">{artifact.name}</h2>
            <IconButton label={t('common.close')} onClick={onClose}>
              <X size={18} aria-hidden="true" />
            </IconButton>
          </header>
          <Markdown path={artifact.path} />
        </section>
      ) : (
        <FileContentViewer
          filePath={artifact.path}
          canEdit={false}
          back={{ place: t('nav.chat'), go: onClose }}
        />
      )}
    </aside>
  );
}

function Markdown({ path }: { path: string }): ReactNode {
  const { t } = useTranslation();
  const reading = useFile(path, 'markdown', readText);
  if (reading.is === 'reading') return <ViewerSpinner shape="page" />;
  return (
    <div className="cht-panel-text">
      {reading.is === 'read' ? <MarkdownDoc source={reading.content} /> : <p>{t('chat.art.unreadable')}</p>}
    </div>
  );
}

async function readText(path: string, signal: AbortSignal): Promise<string> {
  return textOf(await readBytes(path, { signal, most: 1_000_000 }));
}
