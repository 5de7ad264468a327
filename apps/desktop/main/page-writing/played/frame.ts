// What all played blocks and games share: a card with a title, counters, the field to play on, buttons, and one script.
// The element holds everything that it needs, and its styles reach nothing else on the page.
import { readFileSync } from 'node:fs';
import postcss from 'postcss';
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../builders/build-options.ts';
import { BUDDY, type IconName, icon } from './icons.ts';
import type { PlayedHead } from './read-entries.ts';
import { audienceOf, isYoung, THEMES } from './themes.ts';

export interface PlayedPieces {
  /** Markup beside the title. */
  hud: string;
  /** Markup of the playing field. */
  field: string;
  /** Buttons below it. */
  bar?: string;
  /** `:scope` in a selector is the element itself; all other selectors apply inside it only. */
  css: string;
  /** Runs after the prelude (`frame.js`), which says what it can use. */
  js: string;
}

/** In styles and scripts it stands for the id of the element, which is also its class. */
const ROOT_MARK = '__R__';

export function assemble(
  spec: PlayedHead & { type: string },
  options: ElementBuildOptions,
  pieces: PlayedPieces,
): string {
  const R = rid(options);
  const audience = audienceOf(spec.audience);
  const surface = options.surface === 'deck' || options.surface === 'page' ? options.surface : 'doc';
  const css = [`:scope {${THEMES[audience]}}`, playedFile('frame.css'), pieces.css].join('\n');
  const title = spec.title && `<div class="lxx-title" id="${R}-title">${escapeHtml(spec.title)}</div>`;
  const how = spec.howTo && `<div class="lxx-how">${escapeHtml(spec.howTo)}</div>`;
  return [
    `<section id="${R}" class="${R}" data-lx-played="${escapeHtml(spec.type)}" data-surface="${surface}"`,
    ` data-audience="${audience}" lang="${safeLang(options.lang)}" tabindex="0" role="group"`,
    `${title && ` aria-labelledby="${R}-title"`}>`,
    `<style>${scope(css, R)}</style>`,
    `<div class="lxx-head">${isYoung(spec) ? BUDDY : ''}<div class="lxx-hgroup">${title}${how}</div>`,
    `<div class="lxx-hud">${pieces.hud}</div></div>`,
    pieces.field,
    pieces.bar ? `<div class="lxx-bar">${pieces.bar}</div>` : '',
    `<div class="lxx-sr" id="${R}-live" aria-live="polite"></div>`,
    `<script>${playedScript(pieces.js, R)}</script></section>`,
  ].join('');
}

/** The id and the class of the built element. */
export function rid(options: ElementBuildOptions): string {
  return `lx-el-${safeId(options.id)}`;
}

/** A button of the bar, or of an end card. `id` is its whole id. */
export function button(id: string, name: IconName, label: string, className = '', attributes = ''): string {
  const classes = ['lxx-btn', className].filter(Boolean).join(' ');
  return `<button type="button" class="${classes}" id="${id}"${attributes}>${icon(name)}<span>${escapeHtml(label)}</span></button>`;
}

/** A stylesheet or script of this folder, such as "games/pairs.css", without its notes. */
export function playedFile(path: string): string {
  let text = files.get(path);
  if (text === undefined) {
    text = readFileSync(new URL(path, import.meta.url), 'utf8').replace(
      path.endsWith('.js') ? /^[ \t]*\/\/.*\n?/gm : /\/\*[\s\S]*?\*\//g,
      '',
    );
    files.set(path, text);
  }
  return text;
}

const files = new Map<string, string>();

/** Two runs on one page, copies of the element and markup saved in mid-play all start anew from the script's own root. */
function playedScript(js: string, R: string): string {
  const find = `const root = document.currentScript?.closest('.${ROOT_MARK}') ?? document.querySelector('.${ROOT_MARK}');`;
  return `(() => {\n${find}\nif (!root) return;\n${playedFile('frame.js')}\n${js}\n})();`
    .replaceAll(ROOT_MARK, R)
    .replace(/\s*\n\s*/g, '\n');
}

/** Styles that apply to the element with this class and to what it holds. */
function scope(css: string, R: string): string {
  const sheet = postcss.parse(css.replaceAll(ROOT_MARK, R));
  sheet.walkRules((rule) => {
    const parent = rule.parent;
    if (parent?.type === 'atrule' && /keyframes$/i.test((parent as postcss.AtRule).name)) return;
    rule.selectors = rule.selectors.map((selector) =>
      selector.includes(':scope') ? selector.replaceAll(':scope', `.${R}`) : `.${R} ${selector}`,
    );
  });
  return sheet
    .toString()
    .replace(/\s+/g, ' ')
    .replace(/ ?([{};]) ?/g, '$1')
    .trim();
}

function safeId(id: string): string {
  return id.toLowerCase().replace(/[^a-z0-9-]+/g, '-') || 'played';
}

function safeLang(lang: string): string {
  return /^[a-z]{2,3}(-[a-z0-9]{2,8})*$/i.test(lang) ? lang : 'en';
}
