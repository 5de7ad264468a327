// The cards on which the generation stream shows the choice of a design: first the search for designs that fit, then those to
// choose from.
import type { ReactNode } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { useStore } from '../../../core/store.ts';
import type { SelectedFacets } from '../../../create/gallery/gallery-state.ts';
import { createFlow } from '../flow/flow-state.ts';
import { gallery } from './design-gallery.ts';
import { folderDesignQuestion } from './folder-design.ts';
import { FolderDesignCard } from './folder-design-card.tsx';

const TemplateSearchOverlay = lazyNamed(
  () => import('../../../create/search/template-search-overlay.tsx'),
  'TemplateSearchOverlay',
);
const TemplateKitPicker = lazyNamed(
  () => import('../../../create/picker/template-kit-picker.tsx'),
  'TemplateKitPicker',
);

export interface DesignCards {
  cards: Record<string, ReactNode>;
  /** The person has a choice before them, with buttons of its own. */
  isChoosing: boolean;
}

/** None while no design is looked for. */
export function useDesignCards(): DesignCards {
  const search = useStore(createFlow, ({ kitSearch }) => kitSearch);
  const picker = useStore(createFlow, ({ kitPicker }) => kitPicker);
  const isAsked = useStore(folderDesignQuestion, (question) => question?.answer === null);
  if (isAsked) return { cards: { ownDesign: <FolderDesignCard /> }, isChoosing: true };
  if (picker) {
    const card = (
      <TemplateKitPicker
        embedded
        state={picker}
        onRefine={(selected: SelectedFacets) => void gallery.refine(selected)}
        onMore={() => void gallery.loadMore()}
      />
    );
    return { cards: { design: card }, isChoosing: true };
  }
  if (!search) return { cards: {}, isChoosing: false };
  const { title = '', reading, library, samples, visualFormat } = search;
  const about = { title, reading, library, samples, deck: visualFormat === 'presentation' };
  return { cards: { search: <TemplateSearchOverlay active embedded {...about} /> }, isChoosing: false };
}
