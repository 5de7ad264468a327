// Shows a file of a conversation beside it.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { goBackTo, keyboardPlace } from '../../core/kit/dialogs/keyboard-place.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { FileContentViewer } from '../../drive/viewer/file-content-viewer.tsx';
import { readBytes, textOf } from '../../drive/viewer/read-file.ts';
import { useFile } from '../../drive/viewer/renderers/use-file.ts';
import { ViewerSpinner } from '../../drive/viewer/viewer-cards.tsx';
import { chatApi } from '../client/chat-api.ts';
import { offerDock } from '../composer/dock.tsx';
import { MarkdownDoc } from '../markdown/chat-markdown.tsx';
import './cards.css';

/**
 * Takes the keyboard when it appears and gives it back when it goes. What it shows, and the states
 * of loading and failing, are left to Shown.
 */
export function FilePanel({ artifact, onClose }: { artifact: ChatArtifact; onClose(): void }): ReactNode {
  const frame = useRef<HTMLElement>(null);
  // Runs once for each time the panel is put up: if another artifact is handed to the same panel,
  // the focus is not taken again and the place to go back to stays the first one.
  useEffect(() => {
    // Has to be read before the panel takes the focus, or the panel itself would be the place to
    // return to.
    const before = keyboardPlace();
    // Kept in a variable because React has already emptied the ref when the cleanup runs.
    const panel = frame.current;
    panel?.focus({ preventScroll: true });
    // Whoever has only clicked its card goes on writing.
    return () => goBackTo(before, panel ?? undefined, offerDock);
  }, []);
  return (
    <aside
      ref={frame}
      className="cht-panel"
      aria-label={artifact.name}
      tabIndex={-1}
      data-testid="chat-file"
      onKeyDown={(event) => {
        // An Escape that something inside has already used, and marked so with preventDefault,
        // leaves the panel open. One that closes it is stopped, so that handlers further out don't
        // act on it too.
        if (event.key !== 'Escape' || event.defaultPrevented) return;
        event.stopPropagation();
        onClose();
      }}
    >
      <Shown artifact={artifact} onClose={onClose} />
    </aside>
  );
}

/**
 * The path decides: null shows the spinner, an empty one the text for unreadable files, any other
 * the content.
 */
function Shown({ artifact, onClose }: { artifact: ChatArtifact; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const path = useReadablePath(artifact);
  const isText = /\.(?:md|markdown)$/i.test(artifact.name);
  // Files other than Markdown go to the viewer of Files, which gets its own way back to the chat.
  // Below this point a path that isn't empty belongs to a Markdown file, so nothing else reaches
  // the chat's own renderer.
  if (path && !isText)
    return <FileContentViewer filePath={path} canEdit={false} back={{ place: t('nav.chat'), go: onClose }} />;
  return (
    <section className="fv">
      <header className="cht-panel-bar">
        <h2 dir="auto">{artifact.name}</h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={18} aria-hidden="true" />
        </IconButton>
      </header>
      {path === null ? <ViewerSpinner shape="page" /> : path ? <Markdown path={path} /> : <Unreadable />}
    </section>
  );
}

/** What was attached lies where only the chat looks: a copy stands in for it. Null until it is there, empty without one. */
function useReadablePath({ id, kind, path }: ChatArtifact): string | null {
  const [copy, setCopy] = useState<string | null>(null);
  const isAttached = kind === 'upload';
  useEffect(() => {
    // Anything that wasn't attached is readable at its own path: no copy is asked for, and no
    // spinner comes from here.
    if (!isAttached) return;
    let isShown = true;
    // A copy that arrives after the panel has closed or moved on to another id is ignored.
    const show = (found: string) => isShown && setCopy(found);
    // A failure is turned into the empty path. If it were left out, the path would stay null and
    // the spinner would turn for ever.
    chatApi.copyArtifact(id).then(
      (made) => show(made.path),
      () => show(''),
    );
    return () => {
      isShown = false;
    };
  }, [id, isAttached]);
  return isAttached ? copy : path;
}

function Unreadable(): ReactNode {
  const { t } = useTranslation();
  return <p className="cht-panel-text">{t('chat.art.unreadable')}</p>;
}

function Markdown({ path }: { path: string }): ReactNode {
  // The three outcomes of reading are handled in turn; a failed one ends in the same words as a
  // missing copy.
  const reading = useFile(path, 'markdown', readText);
  if (reading.is === 'reading') return <ViewerSpinner shape="page" />;
  if (reading.is === 'failed') return <Unreadable />;
  return (
    <div className="cht-panel-text">
      <MarkdownDoc source={reading.content} />
    </div>
  );
}

/**
 * The signal comes from useFile and is passed on, so that a reading nobody needs any more can be
 * given up.
 */
async function readText(path: string, signal: AbortSignal): Promise<string> {
  return textOf(await readBytes(path, { signal, most: 1_000_000 }));
}
