// A delimited file as a table. Its rows are asked for as they come into view.
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { RendererProps } from '../renderers/renderer-props.ts';
import { UnshownFile } from '../unshown-file.tsx';
import { ViewerSpinner } from '../viewer-cards.tsx';
import { RowGrid } from './row-grid.tsx';
import { rowSource } from './row-source.ts';
import { TablePages } from './table-pages.ts';

export function LazyCsvTable(props: RendererProps): ReactNode {
  const { t, locale } = useTranslation();
  const pages = usePages(props.filePath);
  const { meta, fatal, failedPages } = useSyncExternalStore(pages.subscribe, pages.state);
  if (fatal) return <UnshownFile {...props} problem={fatal === 'failed' ? 'not-loaded' : fatal} />;
  if (!meta) return <ViewerSpinner shape="sheet" />;
  if (meta.header.length === 0) return <UnshownFile {...props} problem="empty" />;
  return (
    <div key={props.filePath} className="fv-table-pane">
      <RowGrid
        name={props.fileName}
        meta={meta}
        rowAt={(index) => pages.row(index)}
        // Also after each answer: a page may have found no free request, or waited for its second try.
        onDrawn={(first, last) => pages.need(first, last)}
      />
      <p className="fv-table-foot">
        {t(meta.total === 1 ? 'filesViewer.oneRow' : 'filesViewer.rowCount', {
          count: meta.total.toLocaleString(locale),
        })}
        {failedPages.length > 0 && <span role="status">{t('filesViewer.rowsMissing')}</span>}
      </p>
    </div>
  );
}

/** The pages of one file; they are given up with the screen or the path. */
function usePages(filePath: string): TablePages {
  const [held, setHeld] = useState(() => ({ filePath, pages: new TablePages(rowSource(filePath)) }));
  useEffect(() => {
    const pages = new TablePages(rowSource(filePath));
    setHeld({ filePath, pages });
    void pages.open();
    return () => pages.close();
  }, [filePath]);
  return held.pages;
}
