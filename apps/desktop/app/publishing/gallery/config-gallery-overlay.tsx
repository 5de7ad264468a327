// What a gallery of sites in a page shows: all of the workspace's sites, or folders in an order of the person's own.
import { ArrowDown, ArrowUp } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import type { GalleryConfig } from '#shared/frame/gallery-config.ts';
import type { GalleryFolder, GalleryFolders } from '#shared/service/site-gallery.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { apiFetch } from '../../core/service/api-client.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { arrangedFolders, moved, previewUrlFor, savedConfig } from './arranged-folders.ts';
import './config-gallery-overlay.css';

export interface ConfigGalleryOverlayProps {
  initial: GalleryConfig;
  workspaceSlug: string;
  onSave(config: GalleryConfig): void;
  onClose(): void;
}

export function ConfigGalleryOverlay(props: ConfigGalleryOverlayProps): ReactNode {
  const { initial, workspaceSlug, onSave, onClose } = props;
  const { t } = useTranslation();
  const laterId = useId();
  const [mode, setMode] = useState(initial.mode);
  const [autoInclude, setAutoInclude] = useState(initial.autoInclude);
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set(initial.folders));
  /** Undefined until it is known, null when it can't be read. */
  const [order, setOrder] = useState<readonly GalleryFolder[] | null>();
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another try reads again.
  useEffect(() => {
    let isWanted = true;
    const route = `/workspaces/${encodeURIComponent(workspaceSlug)}/gallery-folders`;
    apiFetch<GalleryFolders>('GET', route).then(
      ({ folders }) => isWanted && setOrder(arrangedFolders(initial, folders)),
      () => isWanted && setOrder(null),
    );
    return () => {
      isWanted = false;
    };
  }, [initial, workspaceSlug, tries]);

  const handleSave = (): void => {
    // Without the list, the folders stay as they are.
    const known = order ?? initial.folders.map((slug) => ({ slug }));
    onSave(savedConfig(initial, { mode, autoInclude, order: known, picked }));
    onClose();
  };
  const pick = (slug: string, isOn: boolean): void =>
    setPicked((now) => new Set(isOn ? [...now, slug] : [...now].filter((one) => one !== slug)));

  return (
    <QuietDialog
      title={t('gallery.settings.title')}
      subtitle={t(mode === 'all' ? 'gallery.settings.allHint' : 'gallery.settings.customHint')}
      width={560}
      testId="gallery-settings"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button look="primary" testId="gallery-save" onClick={handleSave}>
            {t('common.save')}
          </Button>
        </>
      }
    >
      <Segments
        name={t('gallery.settings.title')}
        options={[
          { id: 'all', label: t('gallery.settings.all') },
          { id: 'custom', label: t('gallery.settings.custom') },
        ]}
        chosen={mode}
        onChoose={(next) => setMode(next)}
      />
      {mode === 'custom' && (
        <>
          <div className="gal-later">
            <label htmlFor={laterId}>{t('gallery.settings.later')}</label>
            <Switch
              id={laterId}
              isOn={autoInclude}
              label={t('gallery.settings.later')}
              onChange={setAutoInclude}
            />
          </div>
          {order === undefined && <Skeleton w="100%" h={72} />}
          {order === null && (
            <p className="gal-empty" role="alert">
              {t('gallery.settings.unread')}{' '}
              <Button look="outline" onClick={() => setTries(tries + 1)}>
                {t('common.retry')}
              </Button>
            </p>
          )}
          {order?.length === 0 && <p className="gal-empty">{t('gallery.settings.none')}</p>}
          <ol className="gal-folders">
            {order?.map((folder, place) => (
              <FolderRow
                key={folder.slug}
                folder={folder}
                preview={previewUrlFor(folder, workspaceSlug)}
                isPicked={picked.has(folder.slug)}
                onPick={(isOn) => pick(folder.slug, isOn)}
                onUp={place > 0 ? () => setOrder(moved(order, place, -1)) : undefined}
                onDown={place < order.length - 1 ? () => setOrder(moved(order, place, 1)) : undefined}
              />
            ))}
          </ol>
        </>
      )}
    </QuietDialog>
  );
}

interface FolderRowProps {
  folder: GalleryFolder;
  preview: string;
  isPicked: boolean;
  onPick(isOn: boolean): void;
  onUp?(): void;
  onDown?(): void;
}

function FolderRow({ folder, preview, isPicked, onPick, onUp, onDown }: FolderRowProps): ReactNode {
  const { t } = useTranslation();
  const name = leafOf(folder.slug);
  return (
    <li data-picked={isPicked || undefined}>
      <label>
        <input type="checkbox" checked={isPicked} onChange={(event) => onPick(event.target.checked)} />
        <span className="gal-picture" aria-hidden="true">
          {/* What others have written never runs in the app's name. */}
          {folder.publishedUrl && <iframe src={preview} sandbox="" loading="lazy" tabIndex={-1} title={name} />}
        </span>
        <span className="gal-name">
          <strong dir="auto">{name}</strong>
          {!folder.publishedUrl && <small>{t('gallery.settings.notPublished')}</small>}
        </span>
      </label>
      <IconButton label={t('gallery.settings.up', { name })} disabled={!onUp} onClick={onUp}>
        <ArrowUp size={16} />
      </IconButton>
      <IconButton label={t('gallery.settings.down', { name })} disabled={!onDown} onClick={onDown}>
        <ArrowDown size={16} />
      </IconButton>
    </li>
  );
}
