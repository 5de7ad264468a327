// The title of a page, by which readers know it, follows its name as long as nobody has written another one. So do the page's own QR
// codes: each page begins as "Untitled document", and a poster would lead there.
import { isUntitledName } from '#shared/documents/naming.ts';
import { codeLinksTo, drawCodeAnew } from '#shared/exports/dom/qr-code.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { setSourceTitle } from '../../../page-copy/page-title.ts';
import { beforeChange, keepSourceText } from '../../../page-copy/source-text.ts';
import { pageText } from '../../../page-copy/write-page.ts';
import { qrTargets } from '../../../toolbars/insert/qr-targets.ts';
import { pagesIn } from '../live-page.ts';
import { pageEditedLate } from '../saving/autosave.ts';
import { type CopiedPage, livePageCopy } from './page-copy.ts';

const log = createLogger('page-title');

export interface Renamed {
  /** The path and the name that the page had. */
  from: string;
  was: string;
  path: string;
  name: string;
}

/** The page may be open, or left and not saved yet. */
export async function titleFollows(renamed: Renamed): Promise<void> {
  const [page] = pagesIn(renamed.path) as CopiedPage[];
  if (!page) return followInFile(renamed);
  const doc = page.copy?.source.current?.doc;
  if (!doc) return;
  const isOpen = page === livePageCopy();
  const point = () => pointCodes(doc, renamed);
  const hasCodes = (isOpen && page.frame.showing?.(point)) || point();
  if (giveTitle(doc, renamed) || hasCodes) pageEditedLate(page);
}

/** A copy of any kind is known by its own name. Its QR codes lead where they did. */
export async function copyFollows({ was, path, name }: Omit<Renamed, 'from'>): Promise<void> {
  await changeFile(path, (doc) => titleOf(doc) === was && setSourceTitle(doc, name));
}

async function followInFile(renamed: Renamed): Promise<void> {
  await changeFile(renamed.path, (doc) => {
    const hasCodes = pointCodes(doc, renamed);
    return giveTitle(doc, renamed) || hasCodes;
  });
}

/** A page that somebody has changed since it was read stays as it is. */
async function changeFile(path: string, change: (doc: Document) => boolean): Promise<void> {
  try {
    const { content, revision } = await window.veskarune.readFile(path);
    if (!content || !revision) return;
    const doc = parsePage(content);
    keepSourceText(content, doc);
    if (!change(doc)) return;
    const text = pageText({ doc, healedCount: 0, isFullDocument: true });
    await window.veskarune.writeFile(path, text, revision);
  } catch (error) {
    log.warn('a page keeps its former title', (error as Error).message);
  }
}

function pointCodes(doc: Document, { from, path }: Renamed): boolean {
  const links = codeLinksTo(doc, qrTargets(from).page);
  const address = qrTargets(path).page;
  if (links.length === 0 || !address) return false;
  beforeChange(doc);
  for (const link of links) {
    link.setAttribute('href', address);
    drawCodeAnew(link, address);
  }
  return true;
}

function giveTitle(doc: Document, { was, name }: Renamed): boolean {
  const title = titleOf(doc);
  const labels = [t('untitled.document'), t('untitled.deck'), t('untitled.sheet')];
  const isOurs = title === was && doc.querySelector('[data-lx-doc]') !== null;
  return (isOurs || isUntitledName(title, labels)) && setSourceTitle(doc, name);
}

function titleOf(doc: Document): string {
  return doc.head?.querySelector('title')?.textContent?.trim() ?? '';
}
