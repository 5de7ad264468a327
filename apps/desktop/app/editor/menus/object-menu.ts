// The shapes that can be put into a page.
import { allShapes, CANVAS_EXCLUDED_SHAPE_GROUPS } from '#shared/draw/shapes.ts';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { MenuItem } from './menu-item.ts';

/**
 * One shape id serves three ends: the item's own id, the key of its text and the value sent with
 * the insert command. Without the right to edit, the shapes are still listed, but disabled.
 */
export function shapeItems(t: Translate, canEdit: boolean): MenuItem[] {
  return allShapes()
    .filter(({ group }) => !CANVAS_EXCLUDED_SHAPE_GROUPS.has(group))
    .map(({ id }) => ({
      id: `insert.shape.${id}`,
      label: t(`shapes.${id}`),
      path: [t('menus.menu.insert'), t('menus.shape')],
      disabled: !canEdit,
      run: { act: CANVAS_COMMANDS.insertShape, value: id },
    }));
}
