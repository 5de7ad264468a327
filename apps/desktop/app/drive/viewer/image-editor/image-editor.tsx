// The picture editor: the picture on its stage, and beside it what can be done with it. Vyr changes a marked spot or
// the whole; by hand it is cropped, turned, coloured and lettered. Every change that lands is a version to go back to.
import { Redo2, Undo2 } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { StudioPanel } from './panel/studio-panel.tsx';
import { type PictureVersions, pictureVersions, type VersionsState } from './picture-versions.ts';
import { PictureStage } from './stage/picture-stage.tsx';
import { ToolPill } from './stage/tool-pill.tsx';
import { type StudioHost, useStudio } from './use-studio.ts';
import './image-editor.css';

export interface ImageEditorProps extends StudioHost {
  /** The picture that it opens on. */
  imageKey: string;
  /** A file was written: a new one, or the picture's own again. */
  onWrote(key: string): void;
}

/**
 * Keeps the versions of one picture, and shows `Opening` until the first is read and `OpenStudio`
 * from then on. The store is made once, from the first `imageKey`: to edit another picture the
 * component has to be mounted anew, for instance with another React key.
 */
export function ImageEditor(props: ImageEditorProps): ReactNode {
  const { t } = useTranslation();
  const root = useRef<HTMLElement>(null);
  const latest = useRef(props);
  // The store outlives many renders but is given its callback only once. Through this ref it
  // reaches the `onWrote` of the latest render, not that of the first.
  latest.current = props;
  const [store] = useState(() => pictureVersions(props.imageKey, (key) => latest.current.onWrote(key)));
  const state = useSyncExternalStore(store.subscribe, store.get);
  // No versions means that the picture is still being read or that reading it failed;
  // `isUnreadable` tells the two apart.
  const isRead = state.versions.length > 0;
  useEffect(() => {
    void store.open();
    // Without the focus on the section, its Escape handler would hear no key until something in it
    // was clicked.
    root.current?.focus();
  }, [store]);

  // Controls rest while a request runs, and drop the keyboard: it comes back to where it was.
  const focused = useRef<HTMLElement>(null);
  // A focused control that is disabled or removed can leave the focus on the body. The last
  // focused place is tried first, and the section only if that didn't take it. Focus that lies
  // anywhere else, as in a dialog, is left alone.
  useEffect(() => {
    if (state.working) return;
    for (const place of [focused.current, root.current])
      if (document.activeElement === document.body) place?.focus();
  }, [state]);

  // Escape is handled here only until a picture is read; after that this handler does nothing.
  return (
    <section
      ref={root}
      className="ie"
      tabIndex={-1}
      onKeyDown={({ key }) => key === 'Escape' && !isRead && props.onClose(props.imageKey)}
      onFocus={({ target }) => {
        focused.current = target;
      }}
      aria-label={t('imageEditor.title')}
      data-testid="image-editor"
    >
      {isRead ? (
        <OpenStudio store={store} state={state} host={props} />
      ) : (
        <Opening
          isUnreadable={state.isUnreadable}
          onRetry={() => void store.open()}
          onClose={() => props.onClose(props.imageKey)}
        />
      )}
    </section>
  );
}

/**
 * A component of its own because `useStudio` is a hook and can't be called conditionally: here it
 * runs only once there is a version to work on.
 */
function OpenStudio({
  store,
  state,
  host,
}: {
  store: PictureVersions;
  state: VersionsState;
  host: StudioHost;
}): ReactNode {
  const { t } = useTranslation();
  const studio = useStudio(store, state, host);
  const { at, versions, working, dirty, cur } = studio;
  const resting = dirty ? 'unsaved' : 'saved';
  // Running work comes before unsaved changes, and each value of `working` needs words under
  // `imageEditor.status`. At rest with changes the key is `imageEditor.status.unsaved`. The name
  // is the last part of the path, such as bay.png.
  const status = t(`imageEditor.status.${working ?? resting}`, { name: leafOf(cur.key) });
  return (
    <>
      <Head tone={working ? 'working' : resting} status={status} onDone={() => void studio.close()}>
        <IconButton
          label={t('imageEditor.undo')}
          disabled={at === 0 || working !== null}
          onClick={() => void studio.goVersion(at - 1)}
        >
          <Undo2 size={16} aria-hidden="true" />
        </IconButton>
        <IconButton
          label={t('imageEditor.redo')}
          disabled={at === versions.length - 1 || working !== null}
          onClick={() => void studio.goVersion(at + 1)}
        >
          <Redo2 size={16} aria-hidden="true" />
        </IconButton>
      </Head>
      <div className="ie-main">
        <div className="ie-column">
          <PictureStage studio={studio} />
          <ToolPill studio={studio} />
        </div>
        <StudioPanel studio={studio} />
      </div>
    </>
  );
}

/**
 * Two states under the same head, so Done works in both. The empty boxes that hold the place of
 * stage and panel are hidden from screen readers, which have the status line instead.
 */
function Opening(props: { isUnreadable: boolean; onRetry(): void; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const { isUnreadable, onRetry, onClose } = props;
  // When reading has failed the status shows just the title, as the alert below tells what is
  // wrong.
  const status = t(isUnreadable ? 'imageEditor.title' : 'imageEditor.status.opening');
  return (
    <>
      <Head tone={isUnreadable ? 'unsaved' : 'working'} status={status} onDone={onClose} />
      {isUnreadable ? (
        <div className="ie-unreadable">
          <p role="alert">{t('imageEditor.unreadable')}</p>
          <Button look="outline" onClick={onRetry}>
            {t('imageEditor.tryAgain')}
          </Button>
        </div>
      ) : (
        <div className="ie-main" aria-hidden="true">
          <div className="ie-column">
            <div className="ie-room ie-awaited" />
          </div>
          <div className="ie-panel" />
        </div>
      )}
    </>
  );
}

interface HeadProps {
  /**
   * One of working, saved and unsaved; it reaches the style sheet as `data-tone`.
   */
  tone: string;
  status: string;
  onDone(): void;
  /**
   * Stands between the status and Done; `Opening` passes none, as there are no versions to step
   * through.
   */
  children?: ReactNode;
}

/**
 * The status is a live region, so screen readers tell of its changes without a move of the focus.
 * The dot says the same by its look alone and is hidden from them.
 */
function Head({ tone, status, onDone, children }: HeadProps): ReactNode {
  const { t } = useTranslation();
  return (
    <header className="ie-head">
      <span className="ie-dot" data-tone={tone} aria-hidden="true" />
      <p className="ie-status" role="status">
        {status}
      </p>
      {children}
      <Button look="outline" onClick={onDone}>
        {t('imageEditor.done')}
      </Button>
    </header>
  );
}
