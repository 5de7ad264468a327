// The files of a reply, each opened by a line such as "=== FILE: index.html ===", as far as they have arrived.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { extractGeneratedHtml } from '#shared/page/generated-html.ts';
import { stripInvalidStylesheetLinks } from '#shared/page/hygiene/reply-leftovers.ts';
import { applyPatchBlocks } from '#shared/page/patch/apply-patch.ts';
import { OPEN, parsePatchReply } from '#shared/page/patch/patch-reply.ts';
import { isInSections } from '../../editor/streaming/reply-sections.ts';
import { extractPartialHtml, stripStreamMarkers } from '../../editor/streaming/stream-preview.ts';
import { cleanFile, cleanGeneratedHtmlDoc } from '../persistence/clean-output.ts';

export interface ReplyFile {
  /** A path below the run's folder. */
  name: string;
  content: string;
}

/** A reply without such lines is one file, called `loneName`. A file whose name leads out of the folder is left out. */
export function replyFiles(reply: string, loneName: string): ReplyFile[] {
  const [before = '', ...pieces] = reply.split(/^[ \t]*={3,}[ \t]*FILE:([^\n=]+)={3,}/m);
  if (pieces.length === 0) return before.trim() ? [{ name: loneName, content: before }] : [];
  return pieces.flatMap((written, place) => {
    const name = written.trim().replace(/^\.\//, '');
    const staysInside = !/[\\\p{Cc}]/u.test(name) && name.split('/').every((step) => /^[^.]/.test(step));
    return place % 2 === 0 && staysInside ? [{ name, content: pieces[place + 1]!.trim() }] : [];
  });
}

/** The page in a file that may still be growing; empty while there is nothing to see. */
export function pageSoFar(content: string): string {
  return stripStreamMarkers(extractPartialHtml(content));
}

/** What is written into a new file, without the talk around it. */
export function finishedFile({ name, content }: ReplyFile): string {
  if (!isHtmlName(name)) return cleanFile(content, name);
  return isInSections(content)
    ? stripInvalidStylesheetLinks(pageSoFar(content))
    : cleanGeneratedHtmlDoc(stripStreamMarkers(content), name);
}

/** The page as a finished reply leaves it; null when the reply is neither a page nor a patch that fits. */
export function editedPage(page: string, reply: string): string | null {
  const parsed = parsePatchReply(wholePageIn(reply) ?? reply);
  if (parsed.kind === 'invalid') return null;
  if (parsed.kind === 'document') return cleanGeneratedHtmlDoc(parsed.html, 'page.html');
  const result = applyPatchBlocks(page, parsed.blocks);
  return result.ok ? result.html : null;
}

/** A page that some talk stands before. It begins a line and reaches its end: who only names `<html>` has written none. */
function wholePageIn(reply: string): string | null {
  if (reply.includes(OPEN)) return null;
  const start = reply.search(/^[ \t]*<(?:!doctype\s+html|html[\s>])/im);
  const { html } = extractGeneratedHtml(start > 0 ? reply.slice(start) : '');
  // Two pages are one before and one after the change, and "<html> … </html>" tells how a page is made.
  const isOne = (html.match(/^[ \t]*<!doctype\s+html/gim)?.length ?? 0) < 2;
  const isShown = /<(?:html|body)\b[^>]*>\s*(?:\.{3}|…)/i.test(html);
  return isOne && !isShown && /<\/html\s*>$/i.test(html) ? html : null;
}
