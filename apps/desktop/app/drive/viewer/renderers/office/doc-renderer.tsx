// A DOCX file as its pages. They stand in a frame in which no script runs and which loads nothing from anywhere.
import { parseAsync, renderDocument } from 'docx-preview';
import { zipSync } from 'fflate';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { isPressed } from '#shared/frame/shortcuts.ts';
import { UnshownFile } from '../../unshown-file.tsx';
import { ViewerSpinner } from '../../viewer-cards.tsx';
import type { RendererProps } from '../renderer-props.ts';
import { useFile } from '../use-file.ts';
import { placeIn, returnTo, useRoom } from '../use-room.ts';
import { drawableParts, mendDrawn } from './drawable-parts.ts';
import { readPackage } from './read-package.ts';
import { drawSigns } from './symbol-signs.ts';

export function DocRenderer(props: RendererProps): ReactNode {
  const reading = useFile(props.filePath, 'doc', drawDocument);
  if (reading.is === 'reading') return <ViewerSpinner shape="page" />;
  if (reading.is === 'failed') return <UnshownFile {...props} problem={reading.problem} />;
  return <Pages drawn={reading.content} name={props.fileName} zoom={props.zoom} />;
}

const OPTIONS = {
  useBase64URL: true,
  // Whole web pages inside a document.
  renderAltChunks: false,
  // Where the writing program last broke the pages.
  ignoreLastRenderedPageBreak: false,
};

/** The document's styles and pages. They never enter the app's own page. */
async function drawDocument(path: string, leaving: AbortSignal): Promise<Node[]> {
  // The reader takes an archive, and gets one whose size is what it seems.
  const archive = zipSync(drawableParts(await readPackage(path, leaving)), { level: 0 });
  const drawn = await renderDocument(await parseAsync(archive, OPTIONS), OPTIONS);
  mendDrawn(drawn);
  drawSigns(drawn);
  return drawn;
}

const EMPTY_PAGE = `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:">
<base href="about:srcdoc">
<style>
  body { margin: 0; }
  html .docx-wrapper { width: max-content; margin: 0 auto; padding: 24px 0 8px; background: none; }
  .docx svg { overflow: visible; }
  /* A picture behind the words, or over them, takes no room in its line. */
  .docx div[style*="width: 0px; height: 0px"] { vertical-align: top; }
  html .docx-wrapper > section.docx { margin-bottom: 16px; box-shadow: 0 1px 2px #1c232114, 0 0 0 1px #1c232117; }
</style>`;

function Pages({ drawn, name, zoom }: { drawn: Node[]; name: string; zoom: number }): ReactNode {
  const frame = useRef<HTMLIFrameElement>(null);
  const room = useRoom(frame);
  const [shown, setShown] = useState<{ page: Document; width: number } | null>(null);
  const scale = shown && room ? Math.min(1, room.width / shown.width) * zoom : 1;

  const fill = (): void => {
    const page = frame.current?.contentDocument;
    if (!page) return;
    page.body.append(...drawn);
    for (const link of page.querySelectorAll('a')) tame(link);
    page.addEventListener('keydown', passOn);
    setShown({ page, width: page.querySelector<HTMLElement>('section.docx')?.offsetWidth || 1 });
  };
  useLayoutEffect(() => {
    if (!shown) return;
    const { documentElement, body } = shown.page;
    const { down } = placeIn(documentElement);
    body.style.zoom = String(scale);
    returnTo(documentElement, { across: 0.5, down });
  }, [shown, scale]);

  return (
    <iframe
      ref={frame}
      className={`fv-doc ${shown ? 'fv-lands' : 'fv-waits'}`}
      title={name}
      srcDoc={EMPTY_PAGE}
      sandbox="allow-same-origin allow-popups allow-popups-to-escape-sandbox"
      referrerPolicy="no-referrer"
      onLoad={fill}
    />
  );
}

/** The key that prints is the viewer's, wherever the keyboard is. */
function passOn(event: KeyboardEvent): void {
  if (isPressed(event, 'print') && !window.dispatchEvent(new KeyboardEvent('keydown', event)))
    event.preventDefault();
}

/** A link leads to a place in the document, or to the web in a window of its own; any other is only its words. */
function tame(link: HTMLAnchorElement): void {
  const address = link.getAttribute('href') ?? '';
  if (/^(?:https?:\/\/|mailto:)/i.test(address)) Object.assign(link, { target: '_blank', rel: 'noreferrer' });
  else if (!address.startsWith('#')) link.removeAttribute('href');
}
