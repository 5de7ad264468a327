// A connector as text, for places that write pages without a document.
import { type Connector, layout } from './connector.ts';
import { LINK_COLOUR, LINK_WEIGHT, lineArt } from './line-art.ts';
import { rounded } from './shape-paths.ts';

/** The style of the connector's box and the drawing in it. Only its end has a cap. */
export function connectorMarkup(
  connector: Connector,
  aspect: number,
  key: string,
  colour: string = LINK_COLOUR,
  weight: number = LINK_WEIGHT,
): { style: string; svg: string } {
  const { left, top, width, height } = layout(connector, aspect).box;
  const percent = (number: number) => `${rounded(number, 1000)}%`;
  return {
    style: `position:absolute;left:${percent(left)};top:${percent(top)};width:${percent(width)};height:${percent(height)}`,
    svg: lineArt({ ...connector, startCap: 'none' }, aspect, key, { colour, weight, dash: 'solid' }),
  };
}
