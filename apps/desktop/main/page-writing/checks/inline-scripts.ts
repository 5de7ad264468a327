// Whether every script that a page holds can be read: its blocks, its handlers and its "javascript:" addresses.
import { decodeHTMLAttribute } from 'entities/decode';
import { attributeSpans, attributeText, TagReader } from '#shared/page/markup-tags.ts';
import { describeSyntaxError } from './script-syntax.ts';

export interface InlineScriptCheck {
  html: string;
  /** Blocks, handlers and addresses that don't parse. */
  broken: number;
  globalsExposed: 0;
  /** One for each broken block. */
  errors: string[];
  ok: boolean;
}

export interface ScriptBlock {
  /** Where its start tag begins, and where its end tag ends. */
  start: number;
  end: number;
  bodyStart: number;
  body: string;
  /** In lower case; empty when none is written. */
  type: string;
  hasSource: boolean;
}

/** Types whose text a browser runs. */
export const JS_SCRIPT_TYPES: ReadonlySet<string> = new Set([
  '',
  'module',
  'text/javascript',
  'application/javascript',
  'text/ecmascript',
  'application/ecmascript',
]);

const JS_URL_ATTRS = new Set(['href', 'src', 'action', 'formaction', 'xlink:href']);
/** What looks like tags there is none. */
const SKIP_REGION_RE = /<!--[\s\S]*?-->|<(script|style|textarea|title)\b[\s\S]*?<\/\1\s*>/gi;

export function validateInlineScripts(html: string): InlineScriptCheck {
  const errors = scriptBlocks(html ?? '')
    .filter(({ hasSource, type, body }) => !hasSource && JS_SCRIPT_TYPES.has(type) && body.trim())
    .flatMap(({ body, type }) => describeSyntaxError(body, type === 'module') ?? []);
  const broken = errors.length + sanitizeEventHandlersAndJsUrls(html ?? '').broken;
  return { html: html ?? '', broken, globalsExposed: 0, errors, ok: broken === 0 };
}

/** Counts what doesn't parse, and changes nothing. */
export function sanitizeEventHandlersAndJsUrls(html: string): { html: string; broken: number } {
  let broken = 0;
  const tags = new TagReader(html.replace(SKIP_REGION_RE, (region) => ' '.repeat(region.length)));
  while (tags.next())
    if (tags.kind === 'open') broken += sanitizeOpenTag(html.slice(tags.start, tags.end)).broken;
  return { html, broken };
}

export function sanitizeOpenTag(tag: string): { tag: string; broken: number } {
  const nameEnd = /^<[^\s/>]*/.exec(tag)?.[0].length ?? 0;
  const broken = attributeSpans(tag, nameEnd).filter((span) => {
    if (!/=\s*["']/.test(tag.slice(span.start, span.end))) return false;
    const value = () => decodeHTMLAttribute(attributeText(tag, span));
    if (/^on[a-z]+$/.test(span.name)) return !isHandler(value());
    if (!JS_URL_ATTRS.has(span.name)) return false;
    const [, code] = /^\s*javascript:([\s\S]*)$/i.exec(value()) ?? [];
    return Boolean(code?.trim()) && describeSyntaxError(code!) !== null;
  });
  return { tag, broken: broken.length };
}

/** The bodies of the scripts that run, in document order. */
export function inlineScripts(html: string): string[] {
  const running = new Set(['', 'text/javascript', 'application/javascript', 'module']);
  return scriptBlocks(html).flatMap(({ hasSource, type, body }) =>
    hasSource || !running.has(type) ? [] : body,
  );
}

/** One that never ends is none. */
export function scriptBlocks(html: string): ScriptBlock[] {
  const blocks: ScriptBlock[] = [];
  const tags = new TagReader(html);
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.name !== 'script') continue;
    const { start, end: bodyStart, nameEnd } = tags;
    const attributes = attributeSpans(html, nameEnd);
    const type = attributes.find(({ name }) => name === 'type');
    if (!tags.next()) break;
    blocks.push({
      start,
      end: tags.end,
      bodyStart,
      body: html.slice(bodyStart, tags.start),
      type: type ? attributeText(html, type).trim().toLowerCase() : '',
      hasSource: attributes.some(({ name }) => name === 'src'),
    });
  }
  return blocks;
}

/** As a browser reads it: the body of a function. */
function isHandler(code: string): boolean {
  return !code.trim() || describeSyntaxError(`(function (event) {\n${code}\n})`) === null;
}
