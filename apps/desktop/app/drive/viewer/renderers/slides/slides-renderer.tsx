// A PPTX file: its slides as they were laid out, or, where the file doesn't say how, as plain blocks.
import type { ReactNode } from 'react';
import { UnshownFile } from '../../unshown-file.tsx';
import { ViewerSpinner } from '../../viewer-cards.tsx';
import { readPackage } from '../office/read-package.ts';
import type { PackageParts } from '../office/unpack.ts';
import type { RendererProps } from '../renderer-props.ts';
import { useFile } from '../use-file.ts';
import type { Deck, DeckMedia } from './deck.ts';
import { readDeck } from './read-deck.ts';
import { canBeLaidOut, type SlideBlock, slideBlocks } from './slide-blocks.ts';
import { Caption, SlidesLayoutView } from './slides-layout-view.tsx';
import './slides.css';

const INDENT_PX = 20;

/**
 * `openDeck` stands outside the component because `useFile` starts over whenever its opener is
 * another function; one made while rendering would load the file again and again. A single box
 * with words but no place sends the whole deck to the blocks.
 */
export function SlidesRenderer(props: RendererProps): ReactNode {
  const { filePath, fileName, zoom } = props;
  const reading = useFile(filePath, 'slides', openDeck);
  if (reading.is === 'reading') return <ViewerSpinner shape="media" />;
  if (reading.is === 'failed') return <UnshownFile {...props} problem={reading.problem} />;
  const { deck, media } = reading.content;
  if (canBeLaidOut(deck)) return <SlidesLayoutView deck={deck} media={media} name={fileName} zoom={zoom} />;
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it.
    <section className="fv-sheets" aria-label={fileName} tabIndex={0}>
      {deck.slides.map((slide) => (
        <figure key={slide.n} className="fv-block-slide" style={{ zoom }}>
          <div className="fv-blocks">
            {slideBlocks(slide, media).map((block, index) => (
              <Block key={index} block={block} />
            ))}
          </div>
          <Caption slide={slide} />
        </figure>
      ))}
    </section>
  );
}

/**
 * The order matters. A listener added to a signal that is already aborted is never called, so the
 * check comes before the addresses are made. Nothing is awaited from there to `addEventListener`,
 * so no abort can slip in between and leave them unreleased.
 */
async function openDeck(path: string, leaving: AbortSignal): Promise<{ deck: Deck; media: DeckMedia }> {
  const parts = await readPackage(path, leaving);
  const deck = await readDeck(parts, leaving);
  leaving.throwIfAborted();
  const media = picturesIn(parts);
  // Object URLs keep their bytes in memory until they are revoked. `useFile` aborts when the path
  // changes or the view goes away, and the addresses mustn't be used after that.
  leaving.addEventListener('abort', () => {
    for (const address of media.values()) URL.revokeObjectURL(address);
  });
  return { deck, media };
}

/**
 * The keys are the full paths within the package, and a box's `media` has to match one exactly.
 * Each call makes new addresses, which the caller has to revoke.
 */
function picturesIn(parts: PackageParts): DeckMedia {
  const pictures = Object.entries(parts).filter(([path]) => path.includes('/media/'));
  // Browsers tell one kind of picture from another by its bytes. With this type they never take one for a page.
  return new Map(
    pictures.map(([path, bytes]) => [path, URL.createObjectURL(new Blob([bytes], { type: 'image/png' }))]),
  );
}

/**
 * Once the other three kinds have returned, only a table is left. A bullet of level 2 is moved in
 * by 40 pixels.
 */
function Block({ block }: { block: SlideBlock }): ReactNode {
  if (block.t === 'title') return <h2 dir="auto">{block.text}</h2>;
  if (block.t === 'image') return <img src={block.url} alt="" loading="lazy" />;
  if (block.t === 'bullet') {
    return (
      <p dir="auto" style={{ marginInlineStart: block.lvl * INDENT_PX }}>
        <span aria-hidden="true">•</span>
        {block.text}
      </p>
    );
  }
  return (
    <table>
      <tbody>
        {block.rows.map((cells, row) => {
          // The first row is shown as headings whatever the deck says of it.
          const Cell = row === 0 ? 'th' : 'td';
          return (
            <tr key={row}>
              {cells.map((text, column) => (
                <Cell key={column} dir="auto">
                  {text}
                </Cell>
              ))}
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}
