// For what stands freely on a slide or in a drawing: lining up, equal gaps, mirror images, and how a line looks.
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignHorizontalSpaceBetween,
  AlignStartHorizontal,
  AlignStartVertical,
  AlignVerticalSpaceBetween,
  CaretsToAxisDashedHorizontal,
  CaretsToAxisDashedVertical,
  type LucideIcon,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { LINK_WEIGHT } from '#shared/draw/line-art.ts';
import { CANVAS_COMMANDS, type ConnectorStyle } from '#shared/frame/canvas-commands.ts';
import type { ContextMenuContext, ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { CAP_KINDS, DASH_STYLES, LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { ColorRow, toHexColor } from './tool-parts.tsx';
import { ChoiceRow, SelectRow, ToolRow } from './tool-rows.tsx';

interface ArrangeProps {
  context: ContextMenuContext;
  send(action: ToolbarAction): void;
}

/** Whether all that the card is about is placed by coordinates. */
export function isPlaced(context: ContextMenuContext): boolean {
  // One element in the flow of the text is enough to make a mixed selection count as not placed.
  return elementsOf(context).every(({ zOrderable }) => zOrderable);
}

/**
 * True for lining up and for equal gaps. Mirroring and the look of a line give false, since they
 * leave an element in its place.
 */
export function movesElements({ command }: ToolbarAction): boolean {
  return command === CANVAS_COMMANDS.alignObjects || command === CANVAS_COMMANDS.distributeObjects;
}

/**
 * The rows depend on the selection. Lining up is there for all that is placed; equal gaps need
 * three elements, as two have a single gap between them; mirroring needs one element that has a
 * mirror image; the look of a line needs a single selected line.
 */
export function ArrangeTools({ context, send }: ArrangeProps): ReactNode {
  const { t } = useTranslation();
  // Must stay below the hook: React needs the same hooks in each render, also when nothing is
  // shown.
  if (!isPlaced(context)) return null;
  const elements = elementsOf(context);
  // The id joins command and value because 'h' and 'v' serve both gaps and mirroring. `name` is
  // apart from `value` for the same reason: 'h' is labelled by arrange.distributeH in one row and
  // by arrange.flipH in the other.
  const choice = (command: CommandName, value: string, name: string, Icon: LucideIcon) => ({
    id: `${command}-${value}`,
    label: t(`arrange.${name}`),
    icon: <Icon size={17} aria-hidden="true" />,
    onClick: () => send({ command, value }),
  });
  // The icons for lining up and mirroring are named after the line they draw, not the direction of
  // the move: left, centre and right have a vertical line, top, middle and bottom a horizontal
  // one.
  const { alignObjects, distributeObjects, flipObject } = CANVAS_COMMANDS;
  return (
    <>
      <ChoiceRow
        label={t('arrange.align')}
        choices={[
          choice(alignObjects, 'left', 'left', AlignStartVertical),
          choice(alignObjects, 'center', 'center', AlignCenterVertical),
          choice(alignObjects, 'right', 'right', AlignEndVertical),
          choice(alignObjects, 'top', 'top', AlignStartHorizontal),
          choice(alignObjects, 'middle', 'middle', AlignCenterHorizontal),
          choice(alignObjects, 'bottom', 'bottom', AlignEndHorizontal),
        ]}
      />
      {elements.length > 2 && (
        <ChoiceRow
          label={t('arrange.distribute')}
          choices={[
            choice(distributeObjects, 'h', 'distributeH', AlignHorizontalSpaceBetween),
            choice(distributeObjects, 'v', 'distributeV', AlignVerticalSpaceBetween),
          ]}
        />
      )}
      {elements.some(hasMirrorImage) && (
        <ChoiceRow
          label={t('arrange.flip')}
          choices={[
            choice(flipObject, 'h', 'flipH', CaretsToAxisDashedVertical),
            choice(flipObject, 'v', 'flipV', CaretsToAxisDashedHorizontal),
          ]}
        />
      )}
      {!context.multi && LINE_ATTRS.kind in context.attributes && (
        <LineLook attributes={context.attributes} send={send} />
      )}
    </>
  );
}

const WEIGHTS = [0.75, 1, 1.5, 2, 3, 4.5, 6];

function LineLook({
  attributes,
  send,
}: Pick<ArrangeProps, 'send'> & Pick<ElementSelectionDTO, 'attributes'>): ReactNode {
  const { t } = useTranslation();
  // Each pick sends just the property that changed, such as {"weight":3}, so the other properties
  // are not repeated from attributes that may be out of date.
  const restyle = (style: ConnectorStyle) =>
    send({ command: CANVAS_COMMANDS.styleConnector, value: JSON.stringify(style) });
  // A missing attribute gives NaN, and that, like 0, falls back to the usual weight.
  const weight = Number(attributes[LINE_ATTRS.weight]) || LINK_WEIGHT;
  // A weight that is not on offer is sorted in, so that the list can show it as chosen: 2.5 lands
  // between 2 and 3. The sort changes its array in place, hence the copy; WEIGHTS is shared by all
  // lines.
  const weights = WEIGHTS.includes(weight) ? WEIGHTS : [...WEIGHTS, weight].sort((a, b) => a - b);
  const caps = CAP_KINDS.map((value) => ({ value, label: t(`arrange.cap.${value}`) }));
  return (
    <>
      <ToolRow label={t('arrange.lineColour')}>
        <ColorRow
          mode="border"
          label={t('arrange.lineColour')}
          color={toHexColor(attributes[LINE_ATTRS.colour])}
          onPick={(colour) => restyle({ colour })}
        />
      </ToolRow>
      <SelectRow
        label={t('arrange.lineWeight')}
        value={`${weight}`}
        options={weights.map((count) => ({ value: `${count}`, label: t('arrange.points', { count }) }))}
        onPick={(value) => restyle({ weight: Number(value) })}
      />
      <SelectRow
        label={t('arrange.lineDash')}
        value={attributes[LINE_ATTRS.dash] ?? 'solid'}
        options={DASH_STYLES.map((value) => ({ value, label: t(`arrange.dash.${value}`) }))}
        onPick={(dash) => restyle({ dash })}
      />
      <SelectRow
        label={t('arrange.lineStart')}
        value={attributes[LINE_ATTRS.startCap] ?? 'none'}
        options={caps}
        onPick={(startCap) => restyle({ startCap })}
      />
      <SelectRow
        label={t('arrange.lineEnd')}
        value={attributes[LINE_ATTRS.endCap] ?? 'none'}
        options={caps}
        onPick={(endCap) => restyle({ endCap })}
      />
    </>
  );
}

/**
 * A single selection becomes a list of one, so callers need no case of their own for it.
 */
function elementsOf(context: ContextMenuContext): readonly ElementSelectionDTO[] {
  return context.multi ? context.elements : [context];
}

/** Shapes and pictures are mirrored, words never. */
function hasMirrorImage({ attributes, outerHTML }: ElementSelectionDTO): boolean {
  // The order counts: a shape passes even with words in it, and a line is turned down before its
  // markup is looked at.
  if ('data-lx-shape' in attributes) return true;
  if (LINE_ATTRS.kind in attributes) return false;
  // Needs a picture and no words beside it. `<figure><img></figure>` leaves nothing once the tags
  // are gone and passes; `<p><img>Hi</p>` leaves "Hi" and does not.
  return /<(?:img|video|svg)\b/i.test(outerHTML) && !/\S/.test(outerHTML.replace(/<svg[\s\S]*|<[^>]*>/gi, ''));
}
