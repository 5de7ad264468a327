// What a menu over the page is about.
import type { ContextMenuContext } from '#shared/frame/element-selection.ts';
import type { SelectedWords } from '../frame/menu-actions.ts';

/**
 * "page" is the ground that elements stand on: a document's paper, a slide, the page itself. Nobody means to cut, format
 * or delete all of it with one click.
 */
export type MenuSubject = 'several' | 'words' | 'page' | 'cell' | 'element';

const GROUND = [
  'data-lx-visual',
  'data-lx-doc',
  'data-lx-doc-tab',
  'data-lx-sheet-tab',
  'data-lumivex-presentation',
  'data-lumivex-slide',
  'data-lx-draw',
];

export function menuSubject(context: ContextMenuContext, words: SelectedWords | null | undefined): MenuSubject {
  if (context.multi) return 'several';
  if (words || context.selectionUnit === 'range') return 'words';
  const { tagName, attributes } = context;
  if (/^(html|body|main)$/i.test(tagName) || GROUND.some((name) => name in attributes)) return 'page';
  return /^t[dhr]$/i.test(tagName) ? 'cell' : 'element';
}
