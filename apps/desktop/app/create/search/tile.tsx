// A design as it comes, with the words of its own page.
import { type ReactNode, useEffect, useState } from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import { RunningPage } from '../../core/foreign/running-page.tsx';
import { loadPreview } from '../previews/load.ts';
import { silentPage } from '../previews/personalise.ts';

export function Tile({ kit }: { kit: DesignKit }): ReactNode {
  const { slug, displayName, previewUrl } = kit;
  const [page, setPage] = useState('');
  useEffect(() => {
    let isWanted = true;
    void loadPreview(previewUrl).then((html) => isWanted && setPage(html ? silentPage(html) : ''));
    return () => {
      isWanted = false;
    };
  }, [previewUrl]);
  return (
    <div className="reel-tile" data-testid="template-search-tile" data-slug={slug}>
      {page && (
        <RunningPage
          html={page}
          title={displayName}
          loading="lazy"
          tabIndex={-1}
          aria-hidden="true"
          scrolling="no"
        />
      )}
      <span className="reel-veil" />
    </div>
  );
}
