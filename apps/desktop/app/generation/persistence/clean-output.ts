// Takes away the talk that a model wraps around a page or a piece of code, and mends the addresses that it tends to get
// wrong. A text in which there is nothing to do comes back as it was.
import { extractGeneratedHtml } from '#shared/page/generated-html.ts';
import { stripInvalidStylesheetLinks } from '#shared/page/hygiene/reply-leftovers.ts';
import { fencedPiece } from '#shared/page/model-talk.ts';
import { createLogger } from '../../core/log/logger.ts';

const log = createLogger('generation');

/** The text to write into the file. */
export function cleanGeneratedHtmlDoc(reply: string, fileName: string): string {
  const { html, isDocument, ...stripped } = extractGeneratedHtml(reply);
  if (!isDocument) return stripLeadingNarration(reply.trim(), fileName);
  if (Object.values(stripped).some(Boolean) && log.isEnabled('debug')) {
    log.debug('[ai-gen] stripped model prose around generated HTML', fileName.slice(0, 40), stripped);
  }
  return stripInvalidStylesheetLinks(html);
}

/** The content of a file that is no page. What a fence holds is all of it, where only talk stands before; texts keep their examples. */
export function cleanFile(reply: string, fileName: string): string {
  const kind = kindOf(fileName);
  if (TEXT_KINDS.includes(kind)) return (WHOLE_TEXT.exec(reply) ?? NAMED_TEXT.exec(reply))?.[1] ?? reply;
  const fenced = fencedPiece(reply);
  const start = STARTS.find(([kinds]) => kinds.includes(kind))?.[1];
  const isTalk = fenced && !start?.test(fenced.before) && !CODE_SIGNS.test(fenced.before);
  return isTalk
    ? fenced.piece
    : stripTrailingProseFromCodeFile(stripLeadingNarration(reply, fileName), fileName);
}

export function stripLeadingNarration(content: string, fileName: string): string {
  const text = content.trimStart();
  const kind = kindOf(fileName);
  const start = STARTS.find(([kinds]) => kinds.includes(kind))?.[1];
  const at = start ? text.search(start) : -1;
  const before = text.slice(0, Math.max(0, at));
  const isTalk = /[a-z]/i.test(before) && !(CODE_KINDS.includes(kind) && looksLikeCode(before));
  return isTalk ? text.slice(at) : text;
}

/** For the reply to an edit of one element. */
export function stripLeadingHtmlNarration(html: string): string {
  return repairWikimediaUrls(stripLeadingNarration(html, 'html'));
}

/** Talk after code gives itself away by a code fence; it begins at the rule or the blank line before that. */
export function stripTrailingProseFromCodeFile(content: string, fileName: string): string {
  const fence = CODE_KINDS.includes(kindOf(fileName)) ? fenceIn(content) : undefined;
  if (fence === undefined) return content;
  const before = content.slice(0, fence);
  const last = (line: RegExp) => [...before.matchAll(line)].at(-1)?.index;
  const cut = last(/\n[ \t]*(?:---|\*\*\*|___)[ \t]*(?=\r?\n)/g) ?? last(/\n[ \t]*(?=\r?\n)/g) ?? fence;
  const code = content.slice(0, cut).trimEnd();
  return code ? `${code}\n` : content;
}

/** Models guess the hashed folders of these addresses. The file-path service needs the name alone. */
export function repairWikimediaUrls(html: string): string {
  return html
    .replace(THUMBNAIL, (_, name, width) => `${FILE_PATH_SERVICE}${name}?width=${width}`)
    .replace(PICTURE, (_, name) => FILE_PATH_SERVICE + name);
}

/** A rule's first selectors, or a statement that begins like none of those below. */
function looksLikeCode(text: string): boolean {
  return /[{;=]|,\s*$/.test(text);
}

/** After an odd number of backticks, three more belong to a text in the code; in a comment they show how it is used. */
function fenceIn(content: string): number | undefined {
  const fences = [...content.matchAll(/^[ \t]*```/gm)].map(({ index }) => index);
  const isInComment = (at: number) =>
    content.lastIndexOf('/*', at) > content.lastIndexOf('*/', at) && content.includes('*/', at);
  return fences.find((at) => content.slice(0, at).split('`').length % 2 === 1 && !isInComment(at));
}

/** Where the content of each kind of file begins. */
const STARTS: [kinds: string[], start: RegExp][] = [
  [['html', 'htm', 'svg', 'xml'], /</],
  [['json'], /^[ \t]*[[{]/m],
  [['css'], /^[ \t]*(?:[.#:*@a-zA-Z][^\n]*\{|@import|@charset|@font-face|@media|:root|\/\*)/m],
  [
    ['js', 'mjs', 'ts', 'tsx', 'jsx'],
    /^[ \t]*(?:(?:import|export|const|let|var|function|async function|class|return) |(?:if|for|while) \(|\(function|(?:window|document)\.|\/[*/]|(['"])use strict\1)/m,
  ],
];
/** Ends of lines, and texts and comments in which a fence may stand. */
const CODE_SIGNS = /[{};]\s*$|"""|'''|<<-?['"]?\w|\/\*|:\s*[|>][-+]?\s*$/m;
const TEXT_KINDS = ['md', 'markdown', 'mdx', 'txt', 'rst', 'adoc', 'readme'];
const WHOLE_TEXT = /^\s*```(?:md|markdown|txt|text)?\r?\n([\s\S]*)\r?\n```\s*$/i;
/** "Here is the README:" */
const NAMED_TEXT = /^\s*[^\n`]*[:：]\s*\n\s*```(?:md|markdown)\r?\n([\s\S]*)\r?\n```\s*(?:\n[^`]*)?$/i;
const CODE_KINDS = ['css', 'js', 'mjs', 'cjs', 'json', 'ts', 'jsx', 'tsx'];

const COMMONS = String.raw`https?://upload\.wikimedia\.org/wikipedia/commons/`;
/** In a style, an address ends at a bracket that it hasn't opened. */
const SIGN = String.raw`(?:\([^/"'<>\s()]*\)|[^/"'<>\s()])`;
const HASHED_NAME = String.raw`[0-9a-f]/[0-9a-f]{2}/(${SIGN}+?\.(?:jpe?g|png|gif|svg|webp|avif))`;
const THUMBNAIL = new RegExp(String.raw`${COMMONS}thumb/${HASHED_NAME}/(\d+)px-(?:/|${SIGN})*`, 'gi');
const PICTURE = new RegExp(COMMONS + HASHED_NAME, 'gi');
const FILE_PATH_SERVICE = 'https://commons.wikimedia.org/wiki/Special:FilePath/';

function kindOf(fileName: string): string {
  return fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
}
