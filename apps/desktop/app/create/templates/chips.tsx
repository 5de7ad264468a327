// What narrows the catalogue: a chip for each shelf, and on the shelf of presentations one for each use.
import type { ReactNode } from 'react';
import type { Template } from '#shared/service/designs.ts';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export const ALL_TEMPLATES = 'all';

const KNOWN_CATEGORIES = ['presentations', 'documents', 'sheets', 'sites', 'forms'];
const FACETS: Readonly<Record<string, readonly string[]>> = {
  presentations: ['pitch', 'report', 'teaching', 'academic', 'talk', 'minimal'],
};

/** "all" comes first, then the known categories in their order. */
export function deriveCategories(templates: readonly Template[]): string[] {
  const found = [...new Set(templates.flatMap(({ category }) => category || []))];
  const known = KNOWN_CATEGORIES.filter((category) => found.includes(category));
  const others = found.filter((category) => !known.includes(category));
  return [ALL_TEMPLATES, ...known, ...others.sort((a, b) => a.localeCompare(b))];
}

/** Those of the shelf that a template there has. */
export function facetsIn(templates: readonly Template[], shelf: string): string[] {
  const onShelf = templates.filter(({ category }) => category === shelf);
  const facets = Object.hasOwn(FACETS, shelf) ? FACETS[shelf]! : [];
  return facets.filter((facet) => onShelf.some((template) => hasFacet(template, facet)));
}

export function hasFacet({ tags }: Template, facet: string): boolean {
  return tags.some((tag) => tag.toLowerCase() === facet);
}

export function TemplateCategoryChips(props: {
  templates: readonly Template[];
  active: string;
  onChange(category: string): void;
  density?: 'normal' | 'compact';
}): ReactNode {
  const { templates, active, onChange, density = 'normal' } = props;
  const { t } = useTranslation();
  const categories = deriveCategories(templates);
  if (categories.length === 1) return null;
  return (
    <fieldset className="tg-chips" aria-label={t('templateGallery.kinds')}>
      {categories.map((category) => (
        <Chip
          key={category}
          small={density === 'compact'}
          isChosen={category === active}
          data-testid={`template-category-${category}`}
          onClick={() => onChange(category)}
        >
          <span className="tg-category">
            {t(`templateGallery.category.${category}`, { defaultValue: category })}
          </span>
        </Chip>
      ))}
    </fieldset>
  );
}

export function TemplateFacetChips(props: {
  templates: readonly Template[];
  shelf: string;
  active: string | null;
  onChange(facet: string | null): void;
}): ReactNode {
  const { templates, shelf, active, onChange } = props;
  const { t } = useTranslation();
  const facets = facetsIn(templates, shelf);
  if (!facets.length) return null;
  return (
    <fieldset className="tg-chips" aria-label={t('templateGallery.uses')}>
      <Chip small isChosen={active === null} data-testid="template-facet-all" onClick={() => onChange(null)}>
        {t('templateGallery.all')}
      </Chip>
      {facets.map((facet) => (
        <Chip
          key={facet}
          small
          isChosen={facet === active}
          data-testid={`template-facet-${facet}`}
          onClick={() => onChange(facet === active ? null : facet)}
        >
          {t(`templateFacet.${facet}`, { defaultValue: facet })}
        </Chip>
      ))}
    </fieldset>
  );
}
