// A person chooses one of their pages: for a picture or an element that goes into it, or to have it read.
import { type ReactNode, useMemo } from 'react';
import { isMainPageName } from '#shared/files/drive-path.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pageNameForPath } from '../../drive/model/page-names.ts';
import { PageThumbnailTile } from '../../drive/search/result-rows.tsx';
import { PickPanel } from '../../editor/find/pick-panel.tsx';
import {
  type PickableFolder,
  type PickableOptions,
  type PickablePage,
  pickablePages,
  type RankOptions,
  rankPages,
} from './pickable-pages.ts';

export interface PagePickerProps extends PickableOptions, Pick<RankOptions, 'imageKey' | 'recent'> {
  folders: readonly PickableFolder[];
  /** The key of what stands there as long as no list of them is whole. */
  unread?: string | undefined;
  /** What the choice is for, in place of the usual words. */
  title?: string;
  onPick(page: PickablePage): void;
  onClose(): void;
}

export function PagePicker(props: PagePickerProps): ReactNode {
  const { folders, readable, workspace, exclude, imageKey, recent, unread, onPick, onClose } = props;
  const { t } = useTranslation();
  const pages = useMemo(
    () => pickablePages(folders, { readable, workspace, exclude }),
    [folders, readable, workspace, exclude],
  );
  const title = props.title ?? t(readable ? 'pagePicker.read' : 'pagePicker.insert');
  return (
    <PickPanel
      label={title}
      placeholder={title}
      testId="page-picker"
      find={(query) => rankPages(pages, { query, imageKey, recent })}
      keyOf={({ page }) => page.path}
      partOf={({ section }) => t(`pagePicker.section.${section}`)}
      row={({ page }) => {
        const name = pageNameForPath(page.path, t) || page.name;
        return (
          <>
            <PageThumbnailTile url={page.thumbnailUrl} displayName={name} width={36} height={26} />
            <span className="qo-name">{name}</span>
            <span className="qo-place">{placeOf(page)}</span>
          </>
        );
      }}
      empty={(query) => t(unread ?? (query ? 'pagePicker.none' : 'pagePicker.noPages'), { query })}
      onPick={({ page }) => onPick(page)}
      onClose={onClose}
    />
  );
}

/** A main page is called after its own folder, which says nothing more then. */
function placeOf({ name, folderName, dir }: PickablePage): string {
  const folders = [folderName, ...dir.split('/')].filter(Boolean);
  return (isMainPageName(name) ? folders.slice(0, -1) : folders).join(' / ');
}
