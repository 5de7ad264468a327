// The shapes that can be put into a page.
import { CANVAS_EXCLUDED_SHAPE_GROUPS, SHAPES } from '#shared/draw/shapes.ts';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { MenuItem } from './menu-item.ts';

export function shapeItems(t: Translate, canEdit: boolean): MenuItem[] {
  return SHAPES.filter(({ group }) => !CANVAS_EXCLUDED_SHAPE_GROUPS.has(group)).map(({ id }) => ({
    id: `insert.shape.${id}`,
    label: t(`shapes.${id}`),
    path: [t('menus.menu.insert'), t('menus.shape')],
    disabled: !canEdit,
    run: { act: CANVAS_COMMANDS.insertShape, value: id },
  }));
}
