// Reads markdown into plain data. Markup in it is text, pictures are links, and links lead to the web or to a mailbox: whoever
// wrote the text can make nothing run and nothing load. Lists hold lines only, so what stands deeper follows them, moved in.
import MarkdownIt, { type MarkdownIt as MarkdownReader, type Token } from 'markdown-it';
import marksBesideCjk from 'markdown-it-cjk-friendly';
import { readTex } from './tex-rules.ts';

export type Inline =
  | { t: 'text' | 'code'; v: string }
  | { t: 'br' }
  | { t: 'strong' | 'em'; c: Inline[] }
  | { t: 'link'; href: string; c: Inline[] }
  | { t: 'math'; tex: string; display: boolean };

export type Block = (
  | { t: 'p' | 'quote'; c: Inline[] }
  | { t: 'h'; level: number; c: Inline[] }
  | { t: 'ul'; items: Inline[][] }
  | { t: 'ol'; start: number; items: Inline[][] }
  | { t: 'code'; lang: string; v: string }
  | { t: 'math'; tex: string }
  /** The first row is the head. */
  | { t: 'table'; rows: Inline[][][] }
  | { t: 'hr' }
) & {
  /** In how many lists it stands. */
  depth?: number;
};

export interface MarkdownOptions {
  /** A new line in the text is one on the screen, too. */
  keepLines?: boolean;
}

export function parseMarkdown(source: string, options: MarkdownOptions = {}): Block[] {
  return blocksOf(reader.parse(withPlainLines(source), {}), options);
}

/**
 * Answers what `parseMarkdown` does, for a text that grows from call to call. Only its end is read again, and the blocks before
 * are the same objects as last time.
 */
export function growingMarkdown(options: MarkdownOptions = {}): (source: string) => readonly Block[] {
  let settled = '';
  let before: readonly Block[] = [];
  return (source) => {
    const text = withPlainLines(source);
    // An address that is noted at the end changes what stands before.
    if (NOTED_ADDRESS.test(text)) return parseMarkdown(text, options);
    if (!text.startsWith(settled)) {
      settled = '';
      before = [];
    }
    const rest = text.slice(settled.length);
    const tokens = reader.parse(rest, {});
    const { token, offset } = lastBeginning(tokens, rest);
    if (offset > 0) {
      settled += rest.slice(0, offset);
      before = [...before, ...blocksOf(tokens.slice(0, token), options)];
    }
    return [...before, ...blocksOf(tokens.slice(token), options)];
  };
}

const MOST_MARKS = 8;
const MOST_DEPTH = 4;
const NOTED_ADDRESS = /^[ \t>*+\-\d.)]{0,20}\[(?:\\.|[^\]\\]){1,999}\]:/m;

const reader = new MarkdownIt({ linkify: true }).use(readTex).use(readPlainSigns).use(marksBesideCjk);
reader.disable('strikethrough');
// Whole addresses only: "notes.md" is a file.
reader.linkify.set({ fuzzyLink: false, fuzzyEmail: false, fuzzyIP: false });
// What is no link for us is read as one all the same, so that its words show without the address.
reader.validateLink = () => true;

/** In "4*25", "3*x" and "=B2*C2" nobody marks anything. Of all tags, a line break in a cell counts. */
function readPlainSigns({ inline }: MarkdownReader): void {
  inline.ruler.before('emphasis', 'times', (state, silent) => {
    const { src, pos } = state;
    const [times] = TIMES.exec(src.slice(Math.max(0, pos - 1), pos + 3)) ?? [];
    if (!times || src[pos] !== '*') return false;
    if (!silent) state.pending += times;
    state.pos += times.length;
    return true;
  });
  inline.ruler.before('html_inline', 'line_break', (state, silent) => {
    const [tag] = /^<br\s{0,2}\/?>/i.exec(state.src.slice(state.pos, state.pos + 7)) ?? [];
    if (!tag) return false;
    if (!silent) state.push('hardbreak', 'br', 0);
    state.pos += tag.length;
    return true;
  });
}

const LETTER = '[\\p{Script=Latin}\\p{Script=Greek}\\p{Script=Cyrillic}]';
const TIMES = new RegExp(`(?<=^\\d)(?:\\*\\*?(?=\\d)|\\*(?=${LETTER}))|(?<=^${LETTER})\\*(?=\\d)`, 'u');

function withPlainLines(source: string): string {
  return source.includes('\r') ? source.replace(/\r\n?/g, '\n') : source;
}

/** The last block that stays one whatever is written below it: it follows an empty line, and its first line is whole. */
function lastBeginning(tokens: readonly Token[], text: string): { token: number; offset: number } {
  const lines = text.split('\n');
  const token = tokens.findLastIndex(({ level, nesting, map }) => {
    const line = map?.[0] ?? 0;
    return level === 0 && nesting >= 0 && line > 0 && line < lines.length - 1 && !lines[line - 1]!.trim();
  });
  if (token < 0) return { token: 0, offset: 0 };
  const above = lines.slice(0, tokens[token]!.map![0]);
  return { token, offset: above.reduce((length, line) => length + line.length + 1, 0) };
}

interface Around {
  is: 'ul' | 'ol' | 'quote';
  /** The number of the next item. */
  next: number;
  /** An item that has nothing in it yet. */
  isFresh: boolean;
  /** What its lines go into, as long as nothing else follows. */
  block?: Block;
}

function blocksOf(tokens: readonly Token[], { keepLines = false }: MarkdownOptions): Block[] {
  const blocks: Block[] = [];
  const around: Around[] = [];
  const runs = (token: Token | undefined, mayStandAlone = true) =>
    inlinesOf(token?.children ?? [], keepLines, mayStandAlone);

  function add(block: Block, outer = around): void {
    outer.forEach((one, place) => {
      if (one.isFresh) addItem(one, outer.slice(0, place), []);
    });
    const depth = outer.filter(({ is }) => is !== 'quote').length;
    blocks.push(depth > 0 ? { ...block, depth: Math.min(depth, MOST_DEPTH) } : block);
  }

  function addItem(list: Around, outer: Around[], item: Inline[]): void {
    list.isFresh = false;
    if (!list.block || blocks.at(-1) !== list.block) {
      add(list.is === 'ul' ? { t: 'ul', items: [] } : { t: 'ol', start: list.next, items: [] }, outer);
      list.block = blocks.at(-1)!;
    }
    itemsOf(list.block).push(item);
    list.next++;
  }

  function addWords(words: Inline[]): void {
    const inner = around.at(-1);
    const last = inner?.block && blocks.at(-1) === inner.block ? inner.block : undefined;
    if (inner?.isFresh) addItem(inner, around.slice(0, -1), words);
    else if (last)
      (last.t === 'quote' ? last.c : itemsOf(last).at(-1)!).push({ t: 'br' }, { t: 'br' }, ...words);
    else if (inner?.is === 'quote') {
      add({ t: 'quote', c: words });
      inner.block = blocks.at(-1)!;
    } else for (const block of paragraphs(words)) add(block);
  }

  for (let at = 0; at < tokens.length; at++) {
    const token = tokens[at]!;
    switch (token.type) {
      case 'bullet_list_open':
        around.push({ is: 'ul', next: 1, isFresh: false });
        break;
      case 'ordered_list_open':
        around.push({ is: 'ol', next: Number(token.attrGet('start') ?? 1), isFresh: false });
        break;
      case 'blockquote_open':
        around.push({ is: 'quote', next: 0, isFresh: false });
        break;
      case 'list_item_open':
        around.at(-1)!.isFresh = true;
        break;
      case 'list_item_close':
        if (around.at(-1)!.isFresh) addWords([]);
        break;
      case 'bullet_list_close':
      case 'ordered_list_close':
      case 'blockquote_close':
        around.pop();
        break;
      case 'paragraph_open':
        addWords(runs(tokens[at + 1]));
        break;
      case 'heading_open': {
        const c = runs(tokens[at + 1], false);
        if (around.length > 0) addWords([{ t: 'strong', c }]);
        else add({ t: 'h', level: Number(token.tag.slice(1)), c });
        break;
      }
      case 'table_open': {
        const end = tokens.findIndex(({ type }, place) => place > at && type === 'table_close');
        add({ t: 'table', rows: rowsOf(tokens.slice(at, end), runs) });
        at = end;
        break;
      }
      case 'fence':
      case 'code_block':
        add({
          t: 'code',
          lang: token.info.trim().split(/\s+/)[0] ?? '',
          v: token.content.replace(/\n$/, ''),
        });
        break;
      case 'tex':
        add({ t: 'math', tex: token.content });
        break;
      case 'hr':
        add({ t: 'hr' });
        break;
    }
  }
  return blocks;
}

function itemsOf(block: Block): Inline[][] {
  return 'items' in block ? block.items : [];
}

function rowsOf(tokens: readonly Token[], runs: (token: Token) => Inline[]): Inline[][][] {
  const rows: Inline[][][] = [];
  for (const token of tokens) {
    if (token.type === 'tr_open') rows.push([]);
    if (token.type === 'inline') rows.at(-1)!.push(runs(token));
  }
  return rows;
}

/** A formula on its own stands between paragraphs, not in one. */
function paragraphs(words: Inline[]): Block[] {
  const blocks: Block[] = [];
  let c: Inline[] = [];
  for (const run of words) {
    if (run.t === 'math' && run.display) {
      if (c.length > 0) blocks.push({ t: 'p', c });
      blocks.push({ t: 'math', tex: run.tex });
      c = [];
    } else c.push(run);
  }
  if (c.length > 0 || blocks.length === 0) blocks.push({ t: 'p', c });
  return blocks;
}

function inlinesOf(tokens: readonly Token[], keepLines: boolean, mayStandAlone: boolean): Inline[] {
  const runs: Inline[] = [];
  /** The marks that are open, each with the list that it fills. One that isn't shown fills the list around it. */
  const open: { c: Inline[]; href?: string }[] = [];
  for (const [at, token] of tokens.entries()) {
    const into = open.at(-1)?.c ?? runs;
    switch (token.type) {
      case 'strong_open':
      case 'em_open': {
        const c: Inline[] = open.length < MOST_MARKS ? [] : into;
        if (c !== into) into.push({ t: token.type === 'em_open' ? 'em' : 'strong', c });
        open.push({ c });
        break;
      }
      case 'link_open': {
        const href = webAddress(token.attrGet('href'));
        const c: Inline[] = href && open.length < MOST_MARKS ? [] : into;
        if (href && c !== into) into.push({ t: 'link', href, c });
        open.push({ c, ...(href && { href }) });
        break;
      }
      case 'link_close':
      case 'strong_close':
      case 'em_close': {
        const closed = open.pop();
        if (closed?.href && closed.c.length === 0) closed.c.push({ t: 'text', v: closed.href });
        break;
      }
      case 'image': {
        const href = open.some((one) => one.href) ? undefined : webAddress(token.attrGet('src'));
        const words: Inline = { t: 'text', v: token.content || href || '' };
        into.push(href ? { t: 'link', href, c: [words] } : words);
        break;
      }
      case 'tex':
        into.push({
          t: 'math',
          tex: token.content,
          display: mayStandAlone && open.length === 0 && token.markup === 'display',
        });
        break;
      case 'code_inline':
        into.push({ t: 'code', v: token.content });
        break;
      case 'softbreak':
      case 'hardbreak': {
        const isBesideFormula = [at - 1, at + 1].some((near) => tokens[near]?.markup === 'display');
        if (isBesideFormula && mayStandAlone && open.length === 0) break;
        into.push(keepLines || token.type === 'hardbreak' ? { t: 'br' } : { t: 'text', v: '\n' });
        break;
      }
      default:
        if (token.content) into.push({ t: 'text', v: token.content });
    }
  }
  return runs;
}

function webAddress(address: string | number | null): string | undefined {
  return /^(?:https?:\/\/[^/\\\s]|mailto:[^/\s])/i.test(String(address)) ? String(address) : undefined;
}
