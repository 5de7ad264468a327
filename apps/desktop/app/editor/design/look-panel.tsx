// The panel beside a document in which its design and its colours are chosen. The page stays in sight and changes at once.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { pickStarterDocCover } from '#shared/documents/cover.ts';
import { DOC_THEME_ATTR } from '#shared/documents/doc-themes.ts';
import { DOC_DESIGN_ATTR } from '#shared/documents/dom/apply-design.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { elementsMarked } from '../doc-tabs/tab-tags.ts';
import { type PageOpening, thisOpening } from '../frame/page-opening.ts';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import { DocumentColours } from './document-colours.tsx';
import { DocumentDesignPanel } from './document-design-panel.tsx';
import { fetchKitDesigns, type KitDesign } from './kit-designs.ts';
import './design.css';

export type LookSection = 'design' | 'colours';

export function LookPanel(props: { section: LookSection; text: string; onClose(): void }): ReactNode {
  const { section, text, onClose } = props;
  const { t } = useTranslation();
  const panel = useRef<HTMLElement>(null);
  // A design takes a while to load, and another document may be open by then.
  const [page] = useState(thisOpening);
  const title = t(section === 'design' ? 'menus.design' : 'menus.colours');
  const root = elementsMarked(text, 'data-lx-visual').find((el) => el.hasAttribute('data-lx-doc'));
  useKeyboardReturn();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another section has other tiles.
  useEffect(() => {
    const chosen = panel.current?.querySelector<HTMLElement>('[aria-pressed="true"]');
    (chosen ?? panel.current?.querySelector<HTMLElement>('.dp-panel button'))?.focus();
  }, [section]);
  return (
    <aside
      ref={panel}
      className="dp-side"
      aria-label={title}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        event.preventDefault();
        onClose();
      }}
    >
      <header>
        <h2>{title}</h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={18} aria-hidden="true" />
        </IconButton>
      </header>
      <div className="dp-scroll">
        {section === 'design' ? (
          <Designs root={root} page={page} />
        ) : (
          <DocumentColours
            chosen={root?.getAttribute(DOC_THEME_ATTR) ?? null}
            onPick={(id) => command(page, 'docTheme', id)}
          />
        )}
      </div>
    </aside>
  );
}

function Designs({ root, page }: { root: Element | undefined; page: PageOpening }): ReactNode {
  const { locale } = useTranslation();
  const [designs, setDesigns] = useState<readonly KitDesign[]>([]);
  useEffect(() => {
    void fetchKitDesigns(DOC_V1.id, locale).then(setDesigns);
  }, [locale]);
  const shown = root?.getAttribute('data-lx-doc-cover') ?? null;
  /** A cover that is taken away comes back as it was. */
  const [cover] = useState(
    () => shown ?? root?.getAttribute('data-lx-doc-cover-hidden') ?? pickStarterDocCover(),
  );
  return (
    <DocumentDesignPanel
      designs={designs}
      chosen={root?.getAttribute(DOC_DESIGN_ATTR) ?? null}
      hasCover={shown !== null}
      cover={cover}
      onPick={(design) => void page.send('doc:design', { design })}
      onCover={(name) => command(page, 'docCover', name)}
    />
  );
}

function command(page: PageOpening, name: CommandName, value: string | null): void {
  page.send('toolbar:action', { command: name, value: value ?? '' });
}
