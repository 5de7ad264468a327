// The designs that a document can wear, each with and without a cover.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { DocDesign } from '#shared/frame/content-report.ts';
import { staggerStyle } from '../../core/kit/movement/entrance.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type KitDesign, loadDocDesign } from './kit-designs.ts';
import { MiniPage, PLAIN_PALETTE } from './mini-page.tsx';
import './design.css';

export interface DocumentDesignPanelProps<Cover> {
  designs: readonly KitDesign[];
  /** The slug of the design that the document wears; null for none. */
  chosen: string | null;
  hasCover: boolean;
  /** What a pick with a cover puts on the page. */
  cover: Cover;
  onPick(design: DocDesign | null): void;
  /** Without it, covers can't be switched. Null takes the cover away. */
  onCover?(cover: Cover | null): void;
}

export function DocumentDesignPanel<Cover>(props: DocumentDesignPanelProps<Cover>): ReactNode {
  const { designs, hasCover } = props;
  const { t } = useTranslation();
  const [chosen, setChosen] = useState(props.chosen);
  // Somebody else may give the document another design.
  useEffect(() => setChosen(props.chosen), [props.chosen]);
  const [busyKey, setBusyKey] = useState<string | null>(null);
  /** A second press comes before the screen has been drawn again. */
  const isBusy = useRef(false);
  const latest = useRef(props);
  latest.current = props;

  const switchCover = (withCover: boolean) => {
    const { onCover, cover, hasCover: has } = latest.current;
    if (withCover !== has) onCover?.(withCover ? cover : null);
  };
  const pick = async (option: KitDesign | null, withCover: boolean) => {
    if (isBusy.current) return;
    if (!option) {
      if (chosen !== null) {
        setChosen(null);
        latest.current.onPick(null);
      }
    } else if (option.slug !== chosen) {
      isBusy.current = true;
      setBusyKey(option.slug + (withCover ? '-cover' : ''));
      const design = await loadDocDesign(option);
      isBusy.current = false;
      setBusyKey(null);
      if (!design) {
        showToast(t('doc.designFailed', { defaultValue: 'Couldn’t load that design.' }), { kind: 'error' });
        return;
      }
      setChosen(option.slug);
      latest.current.onPick(design);
    }
    switchCover(withCover);
  };

  return (
    <div className="dp-panel" data-testid="doc-designs">
      {[null, ...designs].map((option, index) => {
        const slug = option?.slug ?? null;
        const label = option?.name ?? t('doc.designNone');
        const tile = (withCover: boolean) => {
          const key = `${slug ?? ''}${withCover ? '-cover' : ''}`;
          return (
            <button
              type="button"
              aria-pressed={chosen === slug && hasCover === withCover}
              aria-label={withCover ? t('doc.designWithCover', { name: label }) : label}
              aria-busy={busyKey === key || undefined}
              style={staggerStyle(2 * index + Number(withCover))}
              onClick={() => void pick(option, withCover)}
            >
              {withCover && <span className="dp-cover" />}
              {option ? (
                <iframe src={option.previewUrl} title={option.name} tabIndex={-1} sandbox="" loading="lazy" />
              ) : (
                <MiniPage palette={PLAIN_PALETTE} />
              )}
              {busyKey === key && <span className="ds-spinner" aria-hidden="true" />}
            </button>
          );
        };
        return (
          <section key={slug ?? ''} aria-label={label}>
            <h3>{label}</h3>
            {tile(false)}
            {tile(true)}
          </section>
        );
      })}
    </div>
  );
}
