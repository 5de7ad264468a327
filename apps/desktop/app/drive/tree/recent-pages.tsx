// The pages that the person opened last, a small card each.
import type { ReactNode } from 'react';
import { isWorkspaceHome } from '#shared/files/drive-path.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PageThumbnailTile } from '../search/result-rows.tsx';
import type { SearchableItem } from '../search/searchable-items.ts';

export type RecentPage = Pick<SearchableItem, 'path' | 'label' | 'folderLabel' | 'thumbnailUrl'>;

export function RecentPages({
  pages,
  onOpen,
}: {
  pages: readonly RecentPage[];
  onOpen(path: string): void;
}): ReactNode {
  const { t } = useTranslation();
  // Without pages the heading goes too. The hook above has to stay before this return, since hooks
  // may not be called conditionally.
  if (pages.length === 0) return null;
  return (
    <section className="ft-recents">
      <h2 className="ft-heading">{t('drive.dest.recent')}</h2>
      {pages.map(({ path, folderLabel, thumbnailUrl, ...page }) => {
        // A workspace's home page goes by a translated name, whatever label it carries.
        const label = isWorkspaceHome(path) ? t('tree.publicMainPage') : page.label;
        // The folder appears only in the tooltip: "Plan" in the folder "Notes" gives "Plan —
        // Notes", and without a folder label just "Plan".
        const title = folderLabel ? `${label} — ${folderLabel}` : label;
        return (
          <button key={path} type="button" className="sr-row" title={title} onClick={() => onOpen(path)}>
            <PageThumbnailTile url={thumbnailUrl} displayName={label} width={32} height={24} />
            <span className="sr-label">{label}</span>
          </button>
        );
      })}
    </section>
  );
}
