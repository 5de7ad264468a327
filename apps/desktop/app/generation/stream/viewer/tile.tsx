// One page of a run: as it looks by now, its name, and how far it is.
import { Check, CircleAlert } from 'lucide-react';
import { type CSSProperties, type ReactNode, useRef, useState } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { StreamPage } from '../page-order.ts';
import { TileThinking } from '../thinking-tile.tsx';
import { prettyName } from './focus.ts';
import { PageSheet } from './page-sheet.tsx';

/** From so many characters on, a page has something to show, whatever it is made of. */
export const REAL_CONTENT_CHARS = 2500;

interface PageTileProps {
  page: StreamPage;
  html: string;
  baseHref: string | null;
  pageWidth: number;
  /** Its place in the layout; the first one is the large tile. */
  place: number;
  isAlone: boolean;
  /** While tiles change places, their pages keep still. */
  isHeld: boolean;
  /** The run has ended. */
  isOver: boolean;
}

export function PageTile({ page, html, baseHref, place, isAlone, isHeld, ...more }: PageTileProps): ReactNode {
  const { t } = useTranslation();
  const shown = useRef('');
  const [isPainted, setPainted] = useState(false);
  if (!isHeld) shown.current = html;
  const name = prettyName(page.path) || t('genStream.mainPage');
  const state = page.failed ? 'failed' : page.done ? 'done' : 'writing';
  return (
    <figure
      className="gvc-tile"
      data-path={page.path}
      data-front={place === 0 || undefined}
      data-state={state}
      style={{ '--place': place } as CSSProperties}
    >
      <PageSheet
        html={shown.current}
        baseHref={baseHref}
        title={t('genStream.page', { name })}
        pageWidth={more.pageWidth}
        onFirstPaint={() => setPainted(true)}
        isWhole={more.isOver || (state === 'done' && place > 0)}
      >
        {!(isPainted && hasRealContent(page, shown.current)) && (
          <div className="gvc-veil">
            <ThinkingOf name={name} isLarge={place === 0} />
          </div>
        )}
      </PageSheet>
      {!isAlone && (
        <figcaption>
          {state === 'done' && <Check size={15} aria-hidden="true" />}
          {state === 'failed' && <CircleAlert size={15} aria-hidden="true" />}
          {state === 'writing' && <span className="gss-dot" aria-hidden="true" />}
          <span className="gvc-name" dir="auto">
            {name}
          </span>
          <span className="ds-hidden-text">{t(`genStream.pageState.${state}`)}</span>
        </figcaption>
      )}
    </figure>
  );
}

/** Before anything of a page can be seen. A small tile has no room for words. */
export function ThinkingOf({ name, isLarge }: { name: string; isLarge: boolean }): ReactNode {
  const { t } = useTranslation();
  const lines = ['1', '2', '3', '4'].map((line) => t(`genStream.thinking.${line}`));
  return <TileThinking title={name} lines={isLarge ? lines : []} />;
}

function hasRealContent({ length, done }: StreamPage, html: string): boolean {
  return html !== '' && (done || length >= REAL_CONTENT_CHARS || SHOWS_SOMETHING.test(html));
}

const SHOWS_SOMETHING =
  /<(?:img|svg|canvas|video)\b|<(?:h[1-6]|p|li|td|th|a|span|strong|em|button)\b[^>]*>\s*[^\s<]/i;
