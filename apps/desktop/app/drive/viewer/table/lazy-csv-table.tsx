// A delimited file as a table. However many rows it has, only those in view are drawn.
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { RendererProps } from '../renderers/renderer-props.ts';
import { DownloadCard, ViewerCard, ViewerSpinner } from '../viewer-cards.tsx';
import { rowSource } from './row-source.ts';
import { rowWindow } from './row-window.ts';
import { type TableMeta, TablePages } from './table-pages.ts';
import './lazy-csv-table.css';

const ROW_PX = 32;

export function LazyCsvTable({ filePath, fileName, spec }: RendererProps): ReactNode {
  const { t } = useTranslation();
  const pages = usePages(filePath);
  const { meta, fatal } = useSyncExternalStore(pages.subscribe, pages.state);
  if (fatal) {
    const reason = t(fatal === 'too-large' ? 'filesViewer.tableTooLarge' : 'filesViewer.notLoaded');
    return <DownloadCard filePath={filePath} fileName={fileName} spec={spec} reason={reason} />;
  }
  if (!meta) return <ViewerSpinner shape="sheet" />;
  if (meta.header.length === 0)
    return <ViewerCard art="file" title={fileName} lede={t('filesViewer.emptyFile')} />;
  return <Rows key={filePath} pages={pages} meta={meta} name={fileName} />;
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

function Rows({ pages, meta, name }: { pages: TablePages; meta: TableMeta; name: string }): ReactNode {
  const { t, locale } = useTranslation();
  const view = useRef<HTMLDivElement>(null);
  const [{ scrollTop, viewportPx }, setView] = useState({ scrollTop: 0, viewportPx: 800 });
  const state = useSyncExternalStore(pages.subscribe, pages.state);
  const { total, header, widths, numeric } = meta;
  const { first, last, topPad, bottomPad } = rowWindow({ total, scrollTop, viewportPx, rowPx: ROW_PX });

  useLayoutEffect(() => {
    const box = view.current;
    if (!box) return;
    // The names of the columns stay above the rows.
    const measure = (): void => setView({ scrollTop: box.scrollTop, viewportPx: box.clientHeight - ROW_PX });
    measure();
    const size = new ResizeObserver(measure);
    size.observe(box);
    box.addEventListener('scroll', measure, { passive: true });
    return () => {
      size.disconnect();
      box.removeEventListener('scroll', measure);
    };
  }, []);
  // Again after each answer: a page may have found no free request, or waited for its second try.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above.
  useEffect(() => pages.need(first, last), [pages, first, last, state]);

  const numberPx = Math.max(48, total.toLocaleString(locale).length * 8 + 28);
  const columns = [numberPx, ...widths].map((width) => `${width}px`).join(' ');
  const drawn = Array.from({ length: last - first + 1 }, (_, at) => first + at);
  const look = { gridTemplateColumns: columns };
  return (
    <div className="fv-table-pane">
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it. */}
      <section ref={view} className="fv-table" aria-label={name} tabIndex={0}>
        <table aria-rowcount={total + 1}>
          <thead>
            <tr style={look} aria-rowindex={1}>
              <th className="fv-number" aria-label={t('filesViewer.rowNumber')} />
              {header.map((text, column) => (
                <th key={column} data-numeric={numeric[column] || undefined} title={text} dir="auto">
                  {text}
                </th>
              ))}
            </tr>
          </thead>
          <tbody style={{ paddingTop: topPad, paddingBottom: bottomPad }}>
            {drawn.map((index) => {
              const row = pages.row(index);
              return (
                <tr key={index} aria-rowindex={index + 2} data-waits={!row || undefined} style={look}>
                  <th className="fv-number" scope="row">
                    {(index + 1).toLocaleString(locale)}
                  </th>
                  {header.map((_, column) => (
                    <td key={column} data-numeric={numeric[column] || undefined} dir="auto">
                      {row?.[column]}
                    </td>
                  ))}
                </tr>
              );
            })}
          </tbody>
        </table>
      </section>
      <p className="fv-table-foot">
        {t('filesViewer.rowCount', { count: total.toLocaleString(locale) })}
        {state.failedPages.length > 0 && <span role="status"> · {t('filesViewer.rowsMissing')}</span>}
      </p>
    </div>
  );
}
