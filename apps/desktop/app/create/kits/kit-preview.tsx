// A design as it looks on a page that carries the person's own title. What is drawn is a picture of the page, or the whole page in
// a closed frame; neither runs anything or loads anything.
import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { loadPreview } from '../previews/load.ts';
import { personalisePreview } from '../previews/personalise.ts';
import { previewCopy } from '../previews/sample-copy.ts';
import { useNearViewport } from '../templates/lazy-preview.tsx';
import { pageStill } from '../templates/page-still.ts';
import './kits.css';

export interface KitPreviewProps {
  /** Where the preview page is. */
  url: string;
  name: string;
  /** Empty: the page keeps its own. */
  title: string;
  /** It is drawn at once, and not only when it comes near. */
  eager?: boolean;
  /** "page" is the whole page, to be scrolled through. */
  variant?: 'tile' | 'page';
  /** It has been seen before, and makes no entrance. */
  settled?: boolean;
  /** How wide the window is that the page is laid out in; that of a slide unless told otherwise. */
  layoutW?: number;
  onLoad?(): void;
}

export const DECK_LAYOUT_W = 960;

export function KitPreview(props: KitPreviewProps): ReactNode {
  const { url, name, title, eager = false, variant = 'tile', settled, layoutW = DECK_LAYOUT_W, onLoad } = props;
  const { t } = useTranslation();
  const frame = useRef<HTMLSpanElement>(null);
  const isNear = useNearViewport(frame) || eager;
  const [drawn, setDrawn] = useState<{ page: string; picture: string } | null>(null);
  const [isLoaded, setLoaded] = useState(false);
  const told = useRef(onLoad);
  told.current = onLoad;
  useEffect(() => {
    if (!isNear) return;
    let isWanted = true;
    void drawPreview({ url, title, layoutW, isWhole: variant === 'page' }, t).then(
      (found) => isWanted && setDrawn(found),
    );
    return () => {
      isWanted = false;
    };
  }, [isNear, url, title, layoutW, variant, t]);
  useLayoutEffect(() => {
    const box = frame.current;
    if (!box || variant !== 'page') return;
    const measure = () => box.style.setProperty('--kd-scale', String(box.clientWidth / layoutW));
    measure();
    const size = new ResizeObserver(measure);
    size.observe(box);
    return () => size.disconnect();
  }, [layoutW, variant]);
  const loaded = () => {
    setLoaded(true);
    told.current?.();
  };
  return (
    <span
      ref={frame}
      className="kd-frame"
      data-loaded={isLoaded ? '1' : '0'}
      data-whole={variant === 'page' || undefined}
      data-settled={settled || undefined}
      style={{ '--kd-width': `${layoutW}px` } as CSSProperties}
    >
      {drawn?.picture && <img src={drawn.picture} alt="" draggable={false} onLoad={loaded} />}
      {drawn?.page && (
        <iframe
          srcDoc={drawn.page}
          sandbox=""
          title={t('templateGallery.previewOf', { name })}
          tabIndex={variant === 'page' ? undefined : -1}
          scrolling={variant === 'page' ? undefined : 'no'}
          onLoad={loaded}
        />
      )}
    </span>
  );
}

/** So high is what a tile shows of the page, for each width of its layout. */
export function shapeOf(layoutW = DECK_LAYOUT_W): number {
  if (layoutW === DECK_LAYOUT_W) return 9 / 16;
  return layoutW > DECK_LAYOUT_W ? 3 / 4 : 5 / 4;
}

interface Wish {
  url: string;
  title: string;
  layoutW: number;
  isWhole: boolean;
}

/** Pictures that were drawn, the newest last. */
const pictures = new Map<string, Promise<string | null>>();
const MOST_KEPT = 60;
let lastDrawn: Promise<unknown> = Promise.resolve();

async function drawPreview(
  wish: Wish,
  t: ReturnType<typeof useTranslation>['t'],
): Promise<{ page: string; picture: string }> {
  const page = async () => {
    const html = await loadPreview(wish.url);
    return html ? personalisePreview(html, wish.title, { copy: previewCopy(t, wish.title) }) : '';
  };
  if (wish.isWhole) return { page: await page(), picture: '' };
  const key = [wish.url, wish.title, wish.layoutW].join('\n');
  const picture = await (pictures.get(key) ?? keep(key, pictureOf(page(), wish.layoutW)));
  return picture === null ? { page: await page(), picture: '' } : { page: '', picture };
}

/** Null when it can't be drawn as a picture. One is begun after the other, so that the first is seen soon. */
async function pictureOf(text: Promise<string>, width: number): Promise<string | null> {
  const before = lastDrawn;
  const begun = Promise.withResolvers<void>();
  lastDrawn = begun.promise;
  try {
    const page = await text;
    await before;
    if (!page) return '';
    const picture = new Image();
    picture.src = pageStill(page, width, Math.round(width * shapeOf(width)));
    // The window can do something else before the next.
    await new Promise((next) => setTimeout(next));
    begun.resolve();
    return await picture.decode().then(
      () => picture.src,
      () => null,
    );
  } finally {
    begun.resolve();
  }
}

function keep(key: string, picture: Promise<string | null>): Promise<string | null> {
  pictures.set(key, picture);
  // What couldn't be fetched is fetched again.
  picture.then(
    (address) => address === '' && pictures.delete(key),
    () => pictures.delete(key),
  );
  const [oldest] = pictures;
  if (oldest && pictures.size > MOST_KEPT) {
    pictures.delete(oldest[0]);
    void oldest[1].then((address) => address && URL.revokeObjectURL(address));
  }
  return picture;
}
