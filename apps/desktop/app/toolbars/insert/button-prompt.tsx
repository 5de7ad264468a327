// Where a new button leads: an address, or a page of the same folder.
import { type ReactNode, useState } from 'react';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import type { Translate } from '../../core/words/translate.ts';
import { focusFirst } from '../palette/sub-panel.tsx';
import { folderOfPage } from './media-uploads.ts';

/**
 * Asks for a button's target in a text field and hands it on by Enter or by the insert button. The
 * list of pages is read from the service only when it is opened, and picking a page merely fills
 * the field, so it can still be edited before it is inserted. Escape in the field closes the
 * prompt.
 */
export interface ButtonPromptProps {
  t: Translate;
  filePath: string | undefined;
  onInsert(target: string): void;
  onClose(): void;
}

export function ButtonPrompt({ t, filePath, onInsert, onClose }: ButtonPromptProps): ReactNode {
  const [target, setTarget] = useState('');
  const [pages, setPages] = useState<string[] | null>(null);
  const toggle = async () => {
    // Closing drops the list, so each opening reads the folder afresh. If the read fails, pages
    // stays null and the list stays shut.
    if (pages) setPages(null);
    else if (filePath !== undefined) setPages(await pagesBeside(filePath));
  };
  return (
    <div className="it-panel">
      <label className="it-field">
        <span>{t('toolbar.buttonTarget')}</span>
        <input
          ref={focusFirst}
          className="ds-field"
          type="text"
          autoComplete="off"
          data-testid="toolbar-button-target"
          value={target}
          onChange={(event) => setTarget(event.target.value)}
          onKeyDown={(event) => {
            // Enter and Escape that belong to an input method's composition must neither insert
            // nor close.
            if (event.nativeEvent.isComposing) return;
            if (event.key === 'Escape') onClose();
            if (event.key !== 'Enter') return;
            // Keeps Enter from also doing what the browser would do with it, such as submitting a
            // form around the field.
            event.preventDefault();
            onInsert(target);
          }}
        />
      </label>
      <div className="it-ways">
        <button
          type="button"
          className="it-way"
          data-testid="toolbar-button-pages"
          aria-expanded={pages !== null}
          onClick={() => void toggle()}
        >
          {t('toolbar.pagesHere')}
        </button>
        <button type="button" className="it-done" onClick={() => onInsert(target)}>
          {t('insert.title')}
        </button>
      </div>
      {pages && (
        <div className="it-library">
          {pages.map((name) => (
            <button key={name} type="button" onClick={() => setTarget(name)}>
              <span>{name}</span>
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

/** Null when the folder can't be read. */
async function pagesBeside(filePath: string): Promise<string[] | null> {
  // Covers a failed connection as well as a body that isn't JSON.
  try {
    const response = await fetch(apiUrl(`/dirs/${encodeMediaPath(folderOfPage(filePath))}`), {
      headers: credentialHeaders(),
    });
    // fetch resolves for a 404 or 500 too, so the status needs its own check.
    if (!response.ok) return null;
    const { tree } = (await response.json()) as { tree: { type: string; name: string }[] };
    // Takes files by type and exact ending: "a.html" stays, while "a.HTML" and a folder called
    // "old.html" drop out. A bare name is enough as an address because the page lies in the same
    // folder.
    return tree.filter(({ type, name }) => type === 'file' && name.endsWith('.html')).map(({ name }) => name);
  } catch {
    return null;
  }
}
