// What a written page may lack or have twice.

import { contractFromHtml, type VisualContract } from '#shared/page/format/visual-contracts.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { applySplices } from '../source/tag-splices.ts';

type Warn = (line: string) => void;

const CONTRACTS = /(?<![\w@])(?:assessmentEntry|genericResponseEntry)@v1(?!\w)/;
const STYLE = /<style\b[^>]*>[\s\S]*?<\/style>/gi;

/** The contract under which an edited page has to go on saving answers. */
export function editSchemaContract(
  page: string,
  plan: { data_handling_schema?: unknown } | null | undefined,
): string | null {
  const named = CONTRACTS.exec(page)?.[0];
  if (named) return named;
  if (/(?<![\w-])data-lx-(?:model|save)(?![\w-])/.test(page)) return 'genericResponseEntry@v1';
  const planned = String(plan?.data_handling_schema ?? '');
  return planned && planned !== 'none' ? planned : null;
}

/** Of equal stylesheets the last one stays. */
export function dedupePageStyles(html: string, warn: Warn = () => {}): string {
  if (typeof html !== 'string' || !html) return html;
  const sheets = [...html.matchAll(STYLE)].map(({ 0: text, index }) => ({
    key: oneLine(text),
    start: index,
    end: index + text.length,
    text: '',
  }));
  const last = new Map(sheets.map((sheet) => [sheet.key, sheet]));
  const dropped = sheets.filter((sheet) => last.get(sheet.key) !== sheet);
  if (dropped.length === 0) return html;
  const kept = applySplices(html, dropped);
  warn(
    `[decomp] collapsed duplicate stylesheets kept=${last.size} dropped=${dropped.length} bytes=${html.length}→${kept.length}`,
  );
  return kept;
}

/** Sections of a deck that are drawn as slides are slides. */
export function ensureSlideMarkers(html: string, warn: Warn = () => {}): string {
  const isDeck =
    /data-lumivex-presentation/i.test(html) || /data-lx-visual\s*=\s*(["'])presentation@v1\1/i.test(html);
  if (!isDeck) return html;
  let added = 0;
  const marked = html.replace(/<section\b[^>]*>/gi, (tag) => {
    if (!/(?<![\w-])data-lumivex-canvas(?![\w-])/.test(tag) || tag.includes('data-lumivex-slide')) return tag;
    added++;
    return tag.replace(/^<section/i, (name) => `${name} data-lumivex-slide`);
  });
  if (added > 0) warn(`[decomp-compose] supplied data-lumivex-slide on ${added} canvas section(s)`);
  return marked;
}

/** The stylesheet and the script that draw the kind of page that this one says it is. */
export function ensureContractAssets(
  html: string,
  contract: VisualContract | null = contractFromHtml(html),
): string {
  if (!contract || !/data-lumivex-presentation|data-lx-visual=/i.test(html)) return html;
  const { renderCss, renderRuntime } = contract;
  const lines = [
    renderCss && !html.includes(renderCss) ? `<link rel="stylesheet" href="${renderCss}">` : '',
    renderRuntime && !html.includes(renderRuntime) ? `<script src="${renderRuntime}" defer></script>` : '',
  ].filter(Boolean);
  if (lines.length === 0) return html;
  const at = Math.max(0, html.search(/<\/head>/i));
  return `${html.slice(0, at)}${lines.join('\n')}\n${html.slice(at)}`;
}
