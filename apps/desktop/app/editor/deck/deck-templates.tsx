// Offers designs for the open deck, and puts the chosen one on, in the colours and typefaces that are chosen of it.
import { type ComponentType, type ReactNode, Suspense, useEffect, useState } from 'react';
import type { KitThemeOptions, ThemeChoice } from '#shared/service/designs.ts';
import { useRest } from '../../core/kit/controls/use-rest.ts';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { fetchKitDesigns, type KitDesign } from '../design/kit-designs.ts';
import { thisOpening } from '../frame/page-opening.ts';
import { deckLook } from './deck-look.ts';
import { Wire } from './layout-picker.tsx';
import { DeckTemplatesPanel, type TemplateTile } from './templates-panel.tsx';
import './deck-rail.css';

/** How designs are shown and changed everywhere. */
export interface DesignPieces {
  Preview: ComponentType<{ url: string; name: string; title: string }>;
  Customize: ComponentType<{
    options: KitThemeOptions;
    choice: ThemeChoice | undefined;
    onChange(choice: ThemeChoice): void;
  }>;
}

export type ApplyDesign = (kit: KitDesign | null, theme?: ThemeChoice) => Promise<boolean>;

export interface DeckTemplatesProps {
  /** The deck's text. */
  content: string;
  pieces: DesignPieces;
  onClose(): void;
  /** Answers whether the deck has the design now. */
  onApply: ApplyDesign;
}

/**
 * How long a chosen colour or typeface waits before it is put on the deck; picking a template in
 * that time drops it.
 */
const REST_MS = 300;

export function DeckTemplates({ content, pieces, onClose, onApply }: DeckTemplatesProps): ReactNode {
  const { Preview, Customize } = pieces;
  const { t, locale } = useTranslation();
  const [designs, setDesigns] = useState<KitDesign[] | null>(null);
  // Read from the deck's text once, at the first render; later only a successful putOn changes it.
  // Null means that the deck carries no mark of a design.
  const [chosen, setChosen] = useState(
    () => /<style data-lx-deck-design="([\w-]+)"/.exec(content)?.[1] ?? null,
  );
  // The last choice made in this dialog. While it is null, the choice shown is read from the
  // deck's own text.
  const [look, setLook] = useState<ThemeChoice | null>(null);
  // The key of the tile that is being put on. As long as it is set, the colours and typefaces
  // can't be worked.
  const [busyKey, setBusyKey] = useState<string | null>(null);
  const rest = useRest(REST_MS);

  useEffect(() => {
    // An answer that comes after the dialog has closed, or for a language that has changed since,
    // is thrown away.
    let isOpen = true;
    void fetchKitDesigns('presentation', locale).then((found) => isOpen && setDesigns(found));
    return () => {
      isOpen = false;
    };
  }, [locale]);

  // Both ways to change the deck end here: a picked tile comes without a theme, a changed colour
  // with one. The tile is busy until onApply has answered.
  const putOn = async (key: string, option: KitDesign | null, theme?: ThemeChoice) => {
    setBusyKey(key);
    try {
      // If the deck didn't take the design, the former one stays marked as chosen; the finally
      // block still ends the busy state.
      if (!(await onApply(option, theme))) return;
      setChosen(option?.slug ?? null);
      // A template that is picked anew starts with its own colours, so the choice made for the one
      // before must not stay on show.
      if (!theme) setLook(null);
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
  // Until the designs have come there are no tiles but the plain one.
  const tiles = (designs ?? []).map((option) => ({
    key: option.slug,
    label: option.name,
    picture: (
      <Suspense>
        <Preview url={option.previewUrl} name={option.name} title="" />
      </Suspense>
    ),
    option,
  }));
  // Undefined while the designs load and when the plain look is chosen; then there is nothing to
  // customize.
  const worn = designs?.find(({ slug }) => slug === chosen);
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
        onPick={({ key, option }) => {
          // A colour of the design before would bring that one back.
          rest.drop();
          void putOn(key, option);
        }}
      />
      {worn?.theme && (
        <div className="dk-template-look" inert={busyKey !== null}>
          <Suspense>
            <Customize
              options={worn.theme}
              choice={look ?? deckLook(content, worn.theme)}
              onChange={(next) => {
                // Shown at once, before the deck has it, so that the controls don't lag behind the
                // hand.
                setLook(next);
                // Taken at the moment of the choice. Asked for only when the delay is over, it
                // would tell of whichever page is open by then.
                const { isOpen } = thisOpening();
                // Whoever has gone on to another deck leaves that one as it is.
                rest.soon(() => {
                  if (isOpen()) void putOn(worn.slug, worn, next);
                });
              }}
            />
          </Suspense>
        </div>
      )}
    </QuietDialog>
  );
}
