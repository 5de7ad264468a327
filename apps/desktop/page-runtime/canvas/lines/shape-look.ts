/** A shape's ground and border are those of its outline, not of the box around it. */
import { SHAPE_STROKE } from '#shared/draw/shapes.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { elementAt } from '../../editing/blocks/chosen-blocks.ts';
import { setAttrs } from '../../editing/document-tools/attribute-changes.ts';
import type { ToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { LOOK_COMMANDS } from '../../editing/toolbar/element-look.ts';
import { refusesGesture } from '../placing/gesture-step.ts';
import { outlineOf } from './shape-boxes.ts';

/** What an outline's attribute holds for the value of a command. */
const OUTLINE: Readonly<Record<string, [attribute: string, written: (value: string) => string]>> = {
  fillColor: ['fill', colourOrNone],
  borderColor: ['stroke', colourOrNone],
  borderWidth: ['stroke-width', (value) => String(Number.parseFloat(value) || 0)],
};

export const SHAPE_LOOK_COMMANDS: ToolbarCommands = Object.fromEntries(
  Object.entries(LOOK_COMMANDS).map(([name, styleBox]) => [
    name,
    (action: ToolbarAction) => {
      const el = action.target ? elementAt(action.target) : selectedElement;
      const outline = el?.matches('[data-lx-shape]') ? outlineOf(el) : null;
      if (!el || !outline) {
        styleBox(action);
        return;
      }
      const [attribute, written] = OUTLINE[name] ?? [];
      if (!attribute || !written || refusesGesture(el)) return;
      const changes = [[outline, attribute, written(action.value ?? '')] as const];
      // A border of a width or a colour is one that is seen.
      const isHidden = outline.getAttribute('stroke') === 'none';
      if (name === 'borderWidth' && isHidden) setAttrs([...changes, [outline, 'stroke', SHAPE_STROKE]], name);
      else setAttrs(changes, name);
    },
  ]),
);

function colourOrNone(value: string): string {
  return value === '' || value === 'transparent' ? 'none' : value;
}
