// The markup of a sheet page: tabs, each with one table.
import { GRID_ATTRS } from '../../sheets/grid-attrs.ts';
import { escapeHtml } from '../../text/escape-html.ts';
import { SHEET_ROOT_ATTR, SHEET_V1, VISUAL_CONTRACT_ATTR } from './visual-contracts.ts';

export const escapeSheetText = escapeHtml;

/** One tab around rows that are markup already. */
export function sheetTabHtml(name: string, rowsHtml: string): string {
  return (
    `<section data-lx-sheet-tab data-lx-sheet-tab-title="${escapeSheetText(name)}">` +
    `<table data-lx-grid=""><tbody>${rowsHtml}</tbody></table></section>`
  );
}

/** It is worked out when the page is opened. */
export function formulaCellHtml(tag: string, formula: string): string {
  return `<${tag} ${GRID_ATTRS.formula}="${escapeSheetText(formula)}"></${tag}>`;
}

export function sheetDocumentHtml(title: string, tabs: string[], lang = 'en'): string {
  return [
    '<!doctype html>',
    `<html lang="${escapeSheetText(lang)}">`,
    '<head>',
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<title>${escapeSheetText(title)}</title>`,
    `<link rel="stylesheet" href="${SHEET_V1.renderCss}">`,
    '</head>',
    '<body>',
    `<article ${VISUAL_CONTRACT_ATTR}="${SHEET_V1.id}" ${SHEET_ROOT_ATTR}>`,
    tabs.join('\n'),
    '</article>',
    '</body>',
    '</html>',
    '',
  ].join('\n');
}
