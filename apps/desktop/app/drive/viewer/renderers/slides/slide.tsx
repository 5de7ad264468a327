// One slide, drawn at the deck's own size and then scaled: its ground, and its boxes from the lowest to the highest.
import { type CSSProperties, memo, type ReactNode, useId } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type {
  BoxPlace,
  BoxText,
  Deck,
  DeckMedia,
  DeckSlide,
  ObjectBox,
  Paragraph,
  PictureBox,
  ShapeLine,
  SlideBox,
  TableBox,
  TextRun,
} from './deck.ts';

export interface SlideProps {
  slide: DeckSlide;
  deck: Pick<Deck, 'width' | 'height'>;
  media: DeckMedia;
  scale: number;
}

/**
 * Stands for the whole slide, and follows a run's own font in `lookOf`, so a font that isn't
 * installed falls back to these.
 */
const FONTS = 'Calibri, Carlito, var(--ds-font)';

/**
 * A transform leaves an element's room in the page as it was, so the outer div takes the scaled
 * size: a slide 960 wide at a scale of 0.5 fills 480. `Boxes` isn't given the scale, so its memo
 * holds for as long as the same `boxes` and `media` objects are handed in.
 */
export function Slide({ slide, deck: { width, height }, media, scale }: SlideProps): ReactNode {
  const { color = '#ffffff', media: reference = '' } = slide.background;
  const ground = media.get(reference);
  return (
    <div className="fv-slide" style={{ width: width * scale, height: height * scale }}>
      <div style={{ width, height, transform: `scale(${scale})`, background: color, fontFamily: FONTS }}>
        {ground && <img className="fv-slide-ground" src={ground} alt="" loading="lazy" />}
        <Boxes boxes={slide.boxes} media={media} />
      </div>
    </div>
  );
}

/** They stay as they are when the scale changes. */
const Boxes = memo(function Boxes({ boxes, media }: { boxes: SlideBox[]; media: DeckMedia }): ReactNode {
  return boxes.map((box, index) => {
    // Where `canBeLaidOut` was asked first, only shapes without words come here with no place.
    if (!box.place) return null;
    const { x: left, y: top, width, height, rotation } = box.place;
    return (
      <div key={index} className="fv-box" style={{ left, top, width, height, rotate: `${rotation}deg` }}>
        <Content box={box} place={box.place} media={media} />
      </div>
    );
  });
});

/**
 * Tables and objects return first, because only the shapes and pictures that remain are cut to an
 * outline.
 */
function Content({ box, place, media }: { box: SlideBox; place: BoxPlace; media: DeckMedia }): ReactNode {
  if (box.kind === 'table') return <Table table={box} />;
  if (box.kind === 'object') return <Undrawn what={box.what} />;
  // A shape is mirrored, its words never are.
  const scale = `${place.flipH ? -1 : 1} ${place.flipV ? -1 : 1}`;
  // A CSS path is measured in pixels and doesn't stretch with its element, so the outline has to
  // be in the units of the unscaled box.
  const shaped = { scale, clipPath: `path("${box.outline}")` };
  if (box.kind === 'picture') return <Picture picture={box} address={media.get(box.media)} shaped={shaped} />;
  return (
    <>
      {box.fill && <div style={{ ...shaped, background: box.fill }} />}
      {box.line && <Line outline={box.outline} line={box.line} scale={scale} />}
      {box.text && <Words text={box.text} />}
    </>
  );
}

/**
 * The stroke has its own svg because it is centred on the outline: inside the clipped fill its
 * outer half would be cut away. The colour is set on the svg, where the marker can inherit it as
 * `currentColor`. Dashes and gaps are three widths long, 6 for a line of 2.
 */
function Line({ outline, line, scale }: { outline: string; line: ShapeLine; scale: string }): ReactNode {
  // `url(#…)` searches the whole document, so a fixed id would give the lines of every slide the
  // arrowhead of the first one.
  const arrow = useId();
  return (
    <svg style={{ scale, color: line.color }} aria-hidden="true">
      <marker
        id={arrow}
        viewBox="0 0 4 4"
        refX="3"
        refY="2"
        markerWidth="5"
        markerHeight="5"
        orient="auto-start-reverse"
      >
        <path d="M0,0 4,2 0,4Z" fill="currentColor" />
      </marker>
      <path
        d={outline}
        fill="none"
        stroke="currentColor"
        strokeWidth={line.width}
        strokeDasharray={line.isDashed ? line.width * 3 : undefined}
        markerStart={line.hasStartArrow ? `url(#${arrow})` : undefined}
        markerEnd={line.hasEndArrow ? `url(#${arrow})` : undefined}
      />
    </svg>
  );
}

/**
 * Without an address, as when `media` lacks the picture, a notice takes its place.
 */
function Picture(props: { picture: PictureBox; address?: string; shaped: CSSProperties }): ReactNode {
  if (!props.address) return <Undrawn what="other" />;
  // The crop holds the share cut from each side. With 0.25 off the left and the right, `across` is
  // 100 / 0.5 = 200% and the image moves by -50%, so its middle half fills the box. Opposite
  // shares must add up to less than 1.
  const [top, right, bottom, left] = props.picture.crop;
  const [across, down] = [100 / (1 - left - right), 100 / (1 - top - bottom)];
  const cropped = {
    left: `${-left * across}%`,
    top: `${-top * down}%`,
    width: `${across}%`,
    height: `${down}%`,
  };
  return (
    <div style={props.shaped}>
      <img src={props.address} alt={props.picture.description} loading="lazy" style={cropped} />
    </div>
  );
}

/**
 * Widths and heights are the deck's own, since the slide is scaled as a whole.
 */
function Table({ table }: { table: TableBox }): ReactNode {
  return (
    <table>
      <colgroup>
        {table.columns.map((width, index) => (
          <col key={index} style={{ width }} />
        ))}
      </colgroup>
      <tbody>
        {table.rows.map(({ height, cells }, row) => (
          <tr key={row} style={{ height }}>
            {cells.map(({ text, fill, columnSpan, rowSpan }, column) => (
              <td
                key={column}
                colSpan={columnSpan}
                rowSpan={rowSpan}
                style={{ background: fill }}
                data-anchor={text.anchor}
              >
                <Words text={text} />
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * Pictures without an address come here too, as "other"; whatever isn't a chart gets the general
 * words.
 */
function Undrawn({ what }: Pick<ObjectBox, 'what'>): ReactNode {
  const { t } = useTranslation();
  return (
    <p className="fv-undrawn">{t(what === 'chart' ? 'filesViewer.chartNotDrawn' : 'filesViewer.notDrawn')}</p>
  );
}

/**
 * The insets go out in the order of CSS padding: top, right, bottom, left. The first paragraph
 * loses its space before through a copy, so the deck itself stays unchanged for the next drawing.
 */
function Words({ text: { paragraphs, inset, anchor, wraps, isVertical } }: { text: BoxText }): ReactNode {
  const look: CSSProperties = {
    padding: inset.map((side) => `${side}px`).join(' '),
    justifyContent: anchor,
    whiteSpace: wraps ? 'pre-wrap' : 'pre',
    writingMode: isVertical ? 'vertical-rl' : undefined,
  };
  return (
    <div className="fv-words" style={look}>
      {paragraphs.map((paragraph, index) => (
        <TextParagraph key={index} paragraph={index === 0 ? { ...paragraph, before: 0 } : paragraph} />
      ))}
    </div>
  );
}

function TextParagraph({ paragraph }: { paragraph: Paragraph }): ReactNode {
  // There must be at least one run: the paragraph takes the size and colour of the first, and the
  // bullet inherits them. With a margin of 20 and an indent of -20 the first line starts at 0, and
  // the bullet's least width of 20 makes up for the indent.
  const { runs, align, bullet, margin, indent, lineHeight, before, after } = paragraph;
  const look: CSSProperties = {
    paddingInlineStart: margin,
    textIndent: indent,
    textAlign: align,
    marginBlock: `${before}px ${after}px`,
    fontSize: runs[0]!.size,
    color: runs[0]!.color,
    lineHeight,
  };
  return (
    <p dir="auto" style={look}>
      {bullet && (
        <span className="fv-bullet" style={{ minWidth: Math.abs(indent) }} aria-hidden="true">
          {bullet}
        </span>
      )}
      {runs.map((run, index) => (
        <span key={index} style={lookOf(run)}>
          {run.text}
        </span>
      ))}
    </p>
  );
}

/**
 * The font's name is quoted, as it may hold spaces or quotes. A raised or lowered run shrinks to
 * 0.66 of its size, 30 to 19.8.
 */
function lookOf(run: TextRun): CSSProperties {
  return {
    color: run.color,
    fontFamily: run.font && `${JSON.stringify(run.font)}, ${FONTS}`,
    fontSize: run.shift ? run.size * 0.66 : run.size,
    fontWeight: run.isBold ? 700 : 400,
    fontStyle: run.isItalic ? 'italic' : undefined,
    textDecorationLine: `${run.isUnderlined ? 'underline' : ''} ${run.isStruck ? 'line-through' : ''}`.trim(),
    textTransform: run.isCapitals ? 'uppercase' : undefined,
    verticalAlign: run.shift,
  };
}
