// The scenes that a source could have: one for each slide, picture or part of a page.
import type {
  InventorySlide,
  OmittedAnchor,
  SceneUnit,
  SourceInventory,
} from '#shared/motion/video/inventory.ts';
import { type PageSection, sectionsOf } from './sections.ts';
import { excerptForSlide, sentence, spokenItem } from './spoken-text.ts';

const SECTION_MAX = 700;

/** Adds what is left out to the list. */
export function unitsOf(inventory: SourceInventory, omitted: OmittedAnchor[]): SceneUnit[] {
  const { source, slides, image, items = [], title, width } = inventory;
  // An inventory with slides, even an empty list of them, is not read as a picture or a page.
  if (slides) {
    // The order counts skipped slides as well: with the second of three skipped, the units have
    // orders 0 and 2.
    return slides.flatMap((slide, order) => {
      if (!slide.skipped) return slideUnit(source.id, slide, order);
      const anchorId = `sl${slide.index}`;
      // The caller's own array grows here, so it has to be read after this call.
      omitted.push({ sourceId: source.id, anchorId, reason: 'skipped-slide', detail: slide.title });
      return [];
    });
  }
  if (image) return [imageUnit(source.id, title)];
  return sectionsOf(items, width).map((section, order) => sectionUnit(source.id, section, order));
}

function slideUnit(sourceId: string, slide: InventorySlide, order: number): SceneUnit {
  const { index, title, boxes, groups } = slide;
  return {
    sourceId,
    order,
    visual: { kind: 'slide', slide: index },
    text: [title, ...boxes.map(({ text }) => text)].join(' '),
    narration: excerptForSlide(slide),
    title,
    evidence: boxes.map(({ id }) => id),
    motion: groups.length ? 'authored' : 'suggested',
    kind: 'slide',
  };
}

function imageUnit(sourceId: string, title: string): SceneUnit {
  // The evidence is the id that imagePageHtml writes on the page's single img.
  const common = { sourceId, order: 0, text: title, title, evidence: ['a0'] };
  return { ...common, visual: { kind: 'image' }, narration: sentence(title), motion: 'none', kind: 'image' };
}

function sectionUnit(sourceId: string, { items, rect }: PageSection, order: number): SceneUnit {
  // Just the first heading is spoken and becomes the title; deeper ones in the section stay in the
  // text but not in the narration. Without a heading the title is empty, and filter(Boolean) drops
  // its sentence.
  const heading = items.find(({ kind }) => kind === 'heading')?.text ?? '';
  // Tables lose their bars here, before sentence closes each item with a stop. The joined
  // narration is then cut at SECTION_MAX characters, which can fall inside a word.
  const words = items.filter(({ kind, text }) => kind !== 'heading' && text.trim()).map(spokenItem);
  return {
    sourceId,
    order,
    visual: { kind: 'region', rect },
    text: items.map(({ text }) => text).join(' '),
    narration: [heading, ...words].map(sentence).filter(Boolean).join(' ').slice(0, SECTION_MAX),
    title: heading,
    evidence: items.map(({ id }) => id),
    motion: 'suggested',
    kind: 'section',
  };
}
