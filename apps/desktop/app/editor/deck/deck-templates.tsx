// Offers designs for the open deck, and puts the chosen one on.
import { type ReactNode, useEffect, useState } from 'react';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { fetchKitDesigns, type KitDesign } from '../design/kit-designs.ts';
import { Wire } from './layout-picker.tsx';
import { DeckTemplatesPanel, type TemplateTile } from './templates-panel.tsx';
import './deck-rail.css';

export interface DeckTemplatesProps {
  /** The slug of the design that the deck has; null for the plain one. */
  design: string | null;
  onClose(): void;
  /** Answers whether the deck has the design now. */
  onApply(kit: KitDesign | null): Promise<boolean>;
}

export function DeckTemplates({ design, onClose, onApply }: DeckTemplatesProps): ReactNode {
  const { t, locale } = useTranslation();
  const [designs, setDesigns] = useState<KitDesign[] | null>(null);
  const [chosen, setChosen] = useState(design);
  const [busyKey, setBusyKey] = useState<string | null>(null);

  useEffect(() => {
    let isOpen = true;
    void fetchKitDesigns('presentation', locale).then((found) => isOpen && setDesigns(found));
    return () => {
      isOpen = false;
    };
  }, [locale]);

  const pick = async ({ key, option }: TemplateTile) => {
    setBusyKey(key);
    try {
      if (await onApply(option)) setChosen(option?.slug ?? null);
    } finally {
      setBusyKey(null);
    }
  };
  const plain: TemplateTile = {
    key: 'blank',
    label: t('deck.templatePlain'),
    picture: <Wire id="title" />,
    option: null,
  };
  const tiles = (designs ?? []).map((option) => ({
    key: option.slug,
    label: option.name,
    picture: (
      <iframe
        className="dk-template-frame"
        src={option.previewUrl}
        title={option.name}
        tabIndex={-1}
        sandbox=""
        loading="lazy"
      />
    ),
    option,
  }));
  return (
    <QuietDialog
      title={t('deck.templates')}
      subtitle={t(designs?.length === 0 ? 'deck.templatesNone' : 'deck.templatesLede')}
      onClose={onClose}
      width={680}
    >
      <DeckTemplatesPanel
        tiles={[plain, ...tiles]}
        chosen={chosen}
        busyKey={busyKey}
        onPick={(tile) => void pick(tile)}
      />
    </QuietDialog>
  );
}
