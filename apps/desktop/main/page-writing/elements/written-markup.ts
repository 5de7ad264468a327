// An element that a model wrote as markup: taken out of the reply, its scripts mended one by one, and closed in itself, so
// that nothing of it reaches the page around it.

import { fencedPiece } from '#shared/page/model-talk.ts';
import { JS_SCRIPT_TYPES, validateInlineScripts } from '../checks/inline-scripts.ts';
import { describeSyntaxError, scriptTree } from '../checks/script-syntax.ts';
import {
  type AnyNode,
  append,
  childrenOf,
  detach,
  type Element,
  elementsIn,
  isEl,
  parsePage,
  placeOf,
  textNode,
  written,
} from '../source/page-tree.ts';
import { confineStyles } from './own-styles.ts';

export interface WrittenScript {
  /** The whole element. */
  full: string;
  at: number;
  /** The first syntax error. */
  error?: string;
}

/** Nothing when the reply holds no element. */
export function extractElement(reply: unknown): string | undefined {
  const said = String(reply ?? '');
  const fenced = fencedPiece(said);
  // Backticks in the markup itself are a text of it.
  const isTalk = fenced && !/^\s*<[a-z!]/im.test(fenced.before);
  if (isTalk && !/<[a-z]/i.test(fenced.piece) && fenced.after) return extractElement(fenced.after);
  const whole = isTalk ? fenced.piece : said.replace(REMARK, '$1');
  let text = whole.replace(/^\s*```[a-z]*/i, '').replace(/```\s*$/, '');
  const [, head, body] = /^([\s\S]*?)<body\b[^>]*>([\s\S]*?)<\/body\s*>/i.exec(text) ?? [];
  if (body !== undefined) text = [...head!.matchAll(STYLE_OR_SCRIPT)].map(([own]) => own).join('') + body;
  text = text.replace(/<\/?(?:html|head)\b[^>]*>/gi, '');
  const [start, end] = [text.indexOf('<'), text.lastIndexOf('>')];
  if (start < 0 || end <= start) return undefined;
  const element = text.slice(start, end + 1);
  return /<[a-z]/i.test(element) ? element : undefined;
}

export function scriptsOf(markup: string): WrittenScript[] {
  return [...markup.matchAll(SCRIPT)].map(({ 0: full, index: at }) => {
    const { ok, errors } = validateInlineScripts(full);
    return { full, at, ...(!ok && { error: errors[0] ?? 'a syntax error' }) };
  });
}

/** Puts the mended scripts in the places of the broken ones, first for first. One that is broken, too, is left out. */
export function spliceFixes(markup: string, fix: string): string {
  const broken = scriptsOf(markup).filter(({ error }) => error);
  const bodies = [...fix.matchAll(SCRIPT)].map(([, , body]) => body!);
  let mended = markup;
  for (const [i, { full, at }] of [...broken.entries()].reverse()) {
    const body = bodies[i];
    const script = `${/^<script\b[^>]*>/i.exec(full)![0]}${body}</script>`;
    if (body === undefined || scriptsOf(script)[0]?.error) continue;
    mended = mended.slice(0, at) + script + mended.slice(at + full.length);
  }
  return mended;
}

/**
 * The markup as one balanced element with its own class, whose styles apply to nothing else. Nothing when it can't be
 * closed: a script or a style that never ends would swallow the page, and styles that don't parse have no bounds.
 */
export function closedInItself(markup: string, id: string): string | undefined {
  const page = parsePage(`<!doctype html><body>${markup}`);
  const body = elementsIn(page, 'body')[0]!;
  if (elementsIn(body, RAW_TEXT).some((element) => !placeOf(element)?.endTag)) return undefined;
  // The title of a drawing is its name.
  const named = new Set(elementsIn(body, 'svg title'));
  for (const element of elementsIn(body, 'base, meta, link, title')) if (!named.has(element)) detach(element);
  for (const script of elementsIn(body, 'script:not([src])')) runAsModule(script);

  const root = rootOf(body, `lx-el-${id}`);
  if (!root) return undefined;
  try {
    for (const style of elementsIn(root, 'style')) {
      const css = confineStyles(childrenOf(style).map(dataOf).join(''), root);
      for (const node of [...childrenOf(style)]) detach(node);
      append(style, textNode(css));
    }
  } catch {
    return undefined;
  }
  return written(root);
}

const STYLE_OR_SCRIPT = /<(style|script)\b[^>]*>[\s\S]*?<\/\1\s*>/gi;
/** A paragraph below the last end of an element. */
const REMARK = /(<\/[a-z][\w-]*\s*>)[ \t]*\r?\n\s*\n\s*[^<\s`](?:(?!<\/)[\s\S])*$/i;
const SCRIPT = /<script\b((?:"[^"]*"|'[^']*'|[^>"'])*)>([\s\S]*?)<\/script\s*>/gi;
const RAW_TEXT = 'script, style, textarea, title, xmp, iframe, noembed, noframes, plaintext';
/** Elements that can hold styles and scripts beside their content. */
const HOLDERS = /^(?:div|section|article|figure|main|aside|form|nav|header|footer)$/;

/** The one element that holds all. Styles and scripts beside it go into it; several elements get one around them. */
function rootOf(body: Element, ownClass: string): Element | undefined {
  const nodes = childrenOf(body).filter(
    (node) => node.type !== 'comment' && !(node.type === 'text' && !node.data.trim()),
  );
  const content = nodes.filter((node) => !isCode(node));
  if (content.length === 0) return undefined;
  const only = content.length === 1 ? content[0] : undefined;
  const isRoot = isEl(only) && HOLDERS.test(only.name);
  const root = isRoot ? only : newRoot();
  const [before, after] = isRoot
    ? [nodes.slice(0, nodes.indexOf(only)), nodes.slice(nodes.indexOf(only) + 1)]
    : [[], nodes];
  const inside = [...childrenOf(root)];
  for (const node of [...before, ...inside, ...after]) {
    detach(node);
    append(root, node);
  }
  const classes = (root.attribs.class ?? '').split(/\s+/).filter(Boolean);
  if (!classes.some((name) => /^lx-el-[a-z\d-]+$/i.test(name))) classes.unshift(ownClass);
  root.attribs.class = classes.join(' ');
  return root;
}

function newRoot(): Element {
  const page = parsePage('<!doctype html><body><section></section>');
  return elementsIn(page, 'section')[0]!;
}

/** A classic script that only parses as a module would fail in the page. */
function runAsModule(script: Element): void {
  const type = (script.attribs.type ?? '').trim().toLowerCase();
  const code = childrenOf(script).map(dataOf).join('');
  if (type === 'module' || !JS_SCRIPT_TYPES.has(type) || !code.trim()) return;
  if (!scriptTree(code) && describeSyntaxError(code) === null) script.attribs.type = 'module';
}

function isCode(node: AnyNode): boolean {
  return isEl(node) && (node.name === 'style' || node.name === 'script');
}

function dataOf(node: AnyNode): string {
  return node.type === 'text' ? node.data : '';
}
