// The commands for what is drawn, placed, or shown slide by slide.
import { CANVAS_EXCLUDED_SHAPE_GROUPS, SHAPES } from '#shared/draw/shapes.ts';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { MenuItem, MenuRun } from './menu-item.ts';

export const OBJECT_COMMANDS: [menu: string, name: string, run: MenuRun][] = [
  ['insert', 'textBox', { act: CANVAS_COMMANDS.insertTextBox }],
  ['insert', 'drawing', { act: CANVAS_COMMANDS.insertDrawing }],
  ['insert', 'arrow', { act: CANVAS_COMMANDS.insertLine, value: 'arrow' }],
  ['insert', 'line', { act: CANVAS_COMMANDS.insertLine, value: 'line' }],
  ['insert', 'elbowArrow', { act: CANVAS_COMMANDS.insertLine, value: 'elbow' }],
  ['insert', 'curvedArrow', { act: CANVAS_COMMANDS.insertLine, value: 'curve' }],
  ['insert', 'slides', { act: CANVAS_COMMANDS.insertPresentation }],
];

export function shapeItems(t: Translate, canEdit: boolean): MenuItem[] {
  return SHAPES.filter(({ group }) => !CANVAS_EXCLUDED_SHAPE_GROUPS.has(group)).map(({ id }) => ({
    id: `insert.shape.${id}`,
    label: t(`shapes.${id}`),
    path: [t('menus.menu.insert'), t('menus.shape')],
    disabled: !canEdit,
    run: { act: CANVAS_COMMANDS.insertShape, value: id },
  }));
}
