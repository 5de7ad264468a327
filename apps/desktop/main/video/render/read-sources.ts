// Reads each source of a film as it is shown.
import type { InventoryItem, SourceInventory } from '#shared/motion/video/inventory.ts';
import { VIDEO_PROFILE_1080P, type VideoProfile } from '#shared/motion/video/timeline.ts';
import { numbersIn } from '../plan/mentions.ts';
import type { PreparedInput } from './prepare.ts';
import { type VideoSurface, viewportFor } from './surface.ts';

export async function readSources(
  surface: Pick<VideoSurface, 'load' | 'evaluate'>,
  inputs: readonly Pick<PreparedInput, 'ref' | 'prepared' | 'digest'>[],
  profile: VideoProfile = VIDEO_PROFILE_1080P,
): Promise<SourceInventory[]> {
  const read: SourceInventory[] = [];
  // One after another, because each load replaces the page that the surface shows.
  for (const { ref, prepared, digest } of inputs) {
    await surface.load(ref.id, prepared, { viewport: viewportFor(ref.kind, profile), reducedMotion: false });
    let found = await surface.evaluate('readInventoryInPage');
    const isPage = !found.slides && !found.image;
    // Revealing changes what the page shows, so a page where it had an effect is read again. Decks
    // and pictures keep their first reading.
    if (isPage && (await surface.evaluate('revealInPage')) > 0)
      found = await surface.evaluate('readInventoryInPage');
    // Slides and items are taken out of the rest, so that an absent one stays an absent key below.
    const { kind, slides, items, ...rest } = found;
    read.push({
      ...rest,
      digest,
      source: { ...ref, kind },
      ...(slides && {
        slides: slides.map((slide) => ({
          ...slide,
          boxes: slide.boxes.map((box) => ({ ...box, items: box.items.map(withNumbers) })),
        })),
      }),
      ...(items && { items: items.map(withNumbers) }),
    });
  }
  return read;
}

function withNumbers(item: InventoryItem): InventoryItem {
  const numbers = numbersIn(item.text).map(({ value }) => value);
  // An item without numbers is passed on as it is, without an empty list.
  return numbers.length ? { ...item, numbers } : item;
}
