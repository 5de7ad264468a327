// Puts a picture, film or sound into the page: by its address, from this computer, or out of the workspace.
import { FolderOpen, Upload } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useState } from 'react';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { useAction } from '../../core/service/use-action.ts';
import type { Translate } from '../../core/words/translate.ts';
import { focusFirst } from '../palette/sub-panel.tsx';
import { bringPicture, browsePicture, type CopyMode, mediaFolderOf } from './from-computer.ts';
import { listLibrary, type MediaLibraryItem } from './media-library.ts';
import type { MediaKind } from './media-uploads.ts';

/**
 * Several ways lead to one insertion: an address typed in, an entry of the workspace's library, or
 * a picture brought over from this computer all end in onInsert. An upload is different, as the
 * chosen file goes to onUpload and the caller takes it from there. The kind decides what the file
 * dialog accepts, which library entries are listed, and whether the alternative text and the row
 * for this computer appear.
 */
export interface MediaPanelProps {
  t: Translate;
  kind: MediaKind;
  filePath: string | undefined;
  /** Of the element that is selected. */
  src: string;
  alt: string;
  /**
   * Locks only the file input and changes its label; the other ways stay open meanwhile.
   */
  isUploading: boolean;
  onUpload(file: File): void;
  onInsert(src: string, alt: string): void;
  onClose(): void;
}

/** Uploads are named after their moment first. */
const UPLOADED_AT = /^\d{13}-/;

export function MediaPanel(props: MediaPanelProps): ReactNode {
  const { t, kind, filePath, isUploading, onUpload, onInsert, onClose } = props;
  // The props only seed the two fields. A later change of the selected element doesn't overwrite
  // what was typed, so a caller that wants fresh values has to mount the panel anew.
  const [src, setSrc] = useState(props.src);
  const [alt, setAlt] = useState(props.alt);
  // Null means closed and an empty array means open with nothing to show. A failed listing also
  // gives null and so leaves it closed.
  const [library, setLibrary] = useState<MediaLibraryItem[] | null>(null);
  // Shared by both text fields, so Enter in the alternative text inserts too, provided there is an
  // address.
  const onKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') onClose();
    else if (event.key === 'Enter') {
      event.preventDefault();
      if (src) onInsert(src, alt);
    }
  };
  // Called as a plain function, not used as a component: a component defined in here would be a
  // new type at each render, and its input would be mounted again and lose the focus with every
  // letter.
  const field = (
    label: string,
    value: string,
    set: (value: string) => void,
    testId: string,
    isFirst = false,
  ) => (
    <label className="it-field">
      <span>{label}</span>
      <input
        ref={isFirst ? focusFirst : undefined}
        className="ds-field"
        type="text"
        autoComplete="off"
        data-testid={testId}
        value={value}
        onChange={(event) => set(event.target.value)}
        onKeyDown={onKey}
      />
    </label>
  );
  return (
    <div className="it-panel" data-testid={`toolbar-${kind}-panel`}>
      <div className="it-ways">
        <label className="it-way" data-busy={isUploading || undefined}>
          <Upload size={16} aria-hidden="true" />
          {t(isUploading ? 'toolbar.uploading' : 'toolbar.upload')}
          <input
            type="file"
            accept={`${kind}/*`}
            disabled={isUploading}
            data-testid={`toolbar-${kind}-upload`}
            onChange={({ target }) => {
              // Taken out before the input is cleared, because clearing empties its file list.
              const file = target.files?.[0];
              // Without this, choosing the same file a second time would fire no change event.
              target.value = '';
              if (file) onUpload(file);
            }}
          />
        </label>
        <button
          type="button"
          className="it-way"
          aria-expanded={library !== null}
          data-testid={`toolbar-${kind}-library`}
          onClick={() =>
            library ? setLibrary(null) : void listLibrary(kind).then((items) => items && setLibrary(items))
          }
        >
          <FolderOpen size={16} aria-hidden="true" />
          {t('toolbar.library')}
        </button>
      </div>
      {kind === 'image' && <FromComputer t={t} filePath={filePath} onBrought={(at) => onInsert(at, alt)} />}
      {library && (
        <div className="it-library" data-kind={kind}>
          {library.map(({ name, path }) => (
            <button key={path} type="button" title={name} onClick={() => onInsert(mediaRawUrl(path), '')}>
              {kind === 'image' && <img src={apiResourceUrl(mediaRawUrl(path))} alt="" loading="lazy" />}
              <span>{name.replace(UPLOADED_AT, '')}</span>
            </button>
          ))}
          {!library.length && <p>{t('toolbar.libraryEmpty')}</p>}
        </div>
      )}
      {field(t('toolbar.mediaAddress'), src, setSrc, `toolbar-${kind}-address`, true)}
      {kind === 'image' && field(t('toolbar.imageAlt'), alt, setAlt, 'toolbar-image-alt')}
      <button type="button" className="it-done" disabled={!src} onClick={() => onInsert(src, alt)}>
        {t('insert.title')}
      </button>
    </div>
  );
}

/**
 * The path goes both into the search for a media folder and into the address that onBrought
 * receives, which is relative to the page's folder. With the page in "site/pages" and the file in
 * "site/pages/media", it starts with "media/".
 */
interface FromComputerProps {
  t: Translate;
  filePath: string | undefined;
  onBrought(address: string): void;
}

/** Only for a page that lies on this computer. */
function FromComputer({ t, filePath, onBrought }: FromComputerProps): ReactNode {
  // Null until the host has answered, and also when it finds no folder; the row stays hidden in
  // both cases.
  const [folder, setFolder] = useState<string | null>(null);
  // A cancelled dialog sets this back to null, which hides the choice between copying and moving
  // along with its button.
  const [browsed, setBrowsed] = useState<string | null>(null);
  const [mode, setMode] = useState<CopyMode>('copy');
  // bringPicture throws when nothing was copied, so onBrought is reached only with an address that
  // has a file behind it. Choosing a file does nothing to it yet; copying or moving waits for the
  // second button.
  const bring = useAction(
    'media-from-computer',
    async (source: string, into: string) => onBrought(await bringPicture(source, into, mode, filePath)),
    t('toolbar.notBrought'),
  );
  useEffect(() => {
    if (filePath) void mediaFolderOf(filePath).then(setFolder);
  }, [filePath]);
  // Stands after the hooks, which have to run in the same order at every render.
  if (!folder) return null;
  return (
    <div className="it-ways">
      <button type="button" className="it-way" onClick={() => void browsePicture().then(setBrowsed)}>
        {browsed ?? t('toolbar.fromComputer')}
      </button>
      {browsed && (
        <>
          <select
            className="ds-field"
            value={mode}
            onChange={(event) => setMode(event.target.value as CopyMode)}
          >
            <option value="copy">{t('toolbar.copyFile')}</option>
            <option value="move">{t('toolbar.moveFile')}</option>
          </select>
          <button
            type="button"
            className="it-way"
            disabled={bring.isBusy}
            onClick={() => void bring.run(browsed, folder)}
          >
            {t('insert.title')}
          </button>
          {bring.failure && <p role="alert">{bring.failure}</p>}
        </>
      )}
    </div>
  );
}
