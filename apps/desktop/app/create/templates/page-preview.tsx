// A template's page, as a small picture or large in a closed frame. Neither runs anything or loads anything.
import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Template } from '#shared/service/designs.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pageStill } from './page-still.ts';

/** So wide is the window in which each kind of page is drawn before it is made smaller. */
const PAGE_WIDTHS: Readonly<Record<string, number>> = {
  presentations: 960,
  documents: 816,
  sheets: 1010,
  sites: 1180,
  forms: 816,
};
const OTHER_WIDTH = 1000;

export function PagePicture({ template }: { template: Template }): ReactNode {
  const [still, setStill] = useState<string | null>('');
  useEffect(() => {
    let isWanted = true;
    void stillOf(template).then((address) => isWanted && setStill(address));
    return () => {
      isWanted = false;
    };
  }, [template]);
  if (still === null) return <PageFrame template={template} />;
  return (
    <div className="tg-page" data-drawn={still ? '' : undefined}>
      {still && <img src={still} alt="" draggable={false} />}
    </div>
  );
}

/** `scrolls` lets the person look through the whole page. */
export function PageFrame({ template, scrolls }: { template: Template; scrolls?: boolean }): ReactNode {
  const { t } = useTranslation();
  const place = useRef<HTMLDivElement>(null);
  const page = usePreviewText(template.slug);
  const [isDrawn, setDrawn] = useState(false);
  const width = widthOf(template);
  useLayoutEffect(() => {
    const box = place.current;
    if (!box) return;
    const measure = () => box.style.setProperty('--tg-scale', String(box.clientWidth / width));
    measure();
    const size = new ResizeObserver(measure);
    size.observe(box);
    return () => size.disconnect();
  }, [width]);
  return (
    <div className="tg-page" ref={place} data-scrolls={scrolls || undefined} data-drawn={isDrawn || undefined}>
      {page && (
        <iframe
          srcDoc={page}
          sandbox=""
          title={t('templateGallery.previewOf', { name: template.name })}
          scrolling={scrolls ? undefined : 'no'}
          tabIndex={scrolls ? undefined : -1}
          aria-hidden={!scrolls}
          style={{ '--tg-width': `${width}px` } as CSSProperties}
          onLoad={() => setDrawn(true)}
        />
      )}
    </div>
  );
}

const previews = new Map<string, Promise<string>>();
const stills = new Map<string, Promise<string | null>>();
let lastDrawn: Promise<unknown> = Promise.resolve();

function widthOf({ category = '' }: Template): number {
  return PAGE_WIDTHS[category] ?? OTHER_WIDTH;
}

/** Null when the page can't be drawn as a picture. One is drawn after the other: the first is seen soon. */
function stillOf(template: Template): Promise<string | null> {
  const known = stills.get(template.slug);
  if (known) return known;
  const width = widthOf(template);
  const [before, text] = [lastDrawn, previewText(template.slug)];
  const still = before.then(async () => {
    const page = await text;
    if (!page) {
      stills.delete(template.slug);
      return '';
    }
    const picture = new Image();
    picture.src = pageStill(page, width, Math.round((width * 9) / 16));
    return picture.decode().then(
      () => picture.src,
      () => null,
    );
  });
  stills.set(template.slug, still);
  lastDrawn = still;
  return still;
}

/** Empty until it is there, and where it can't be had. */
function usePreviewText(slug: string): string {
  const [page, setPage] = useState({ slug: '', text: '' });
  useEffect(() => {
    let isWanted = true;
    void previewText(slug).then((text) => isWanted && setPage({ slug, text }));
    return () => {
      isWanted = false;
    };
  }, [slug]);
  return page.slug === slug ? page.text : '';
}

/** Fetched once while the program runs, unless it failed. */
function previewText(slug: string): Promise<string> {
  const known = previews.get(slug);
  if (known) return known;
  const address = `${apiBase()}/templates/${encodeURIComponent(slug)}/preview`;
  const text = fetch(address, { credentials: 'include', headers: credentialHeaders() })
    .then((answer) => (answer.ok ? answer.text() : ''))
    .catch(() => '')
    .then((found) => {
      if (!found) previews.delete(slug);
      return found;
    });
  previews.set(slug, text);
  return text;
}
