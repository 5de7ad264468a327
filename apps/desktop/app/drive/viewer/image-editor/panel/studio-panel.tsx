// The panel beside the picture: the chosen way of changing it, its versions, and the buttons that make the change.

import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Segments } from '../../../../core/kit/controls/segments.tsx';
import { AiMark } from '../../../../core/kit/marks/ai-mark.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { Bitmap } from '../decode-picture.ts';
import { drawCovering } from '../draw-picture.ts';
import type { Studio } from '../use-studio.ts';
import { ColorSections } from './color-sections.tsx';
import { CropSections } from './crop-sections.tsx';
import { DescribeSections } from './describe-sections.tsx';
import { LabelSections } from './label-sections.tsx';
import { PanelSection } from './panel-section.tsx';
import './panel.css';

/**
 * Each of these takes the same single `studio` prop, which lets the panel render whichever is
 * picked without knowing it. A new tool needs an entry here and a text under `imageEditor.lede`.
 */
const ADJUSTING = { crop: CropSections, color: ColorSections, text: LabelSections };

/**
 * The fieldset disables every control inside it while a request runs. The footer is outside it on
 * purpose: the button whose request is running must look busy, not disabled, so the actions there
 * work out their own state.
 */
export function StudioPanel({ studio }: { studio: Studio }): ReactNode {
  const { t } = useTranslation();
  const { tab, tool, scope, hasVyr, working } = studio;
  // The `spot` tab covers both scopes, a marked spot and the whole picture, and ignores the tool.
  // The components come from module level, so their identity is stable between renders and typing
  // doesn't remount the fields.
  const Sections = tab === 'spot' ? DescribeSections : ADJUSTING[tool];
  return (
    <div className="ie-panel">
      <div className="ie-panel-body">
        <div className="ie-titles">
          <h2>{t('imageEditor.title')}</h2>
          <p>{t(`imageEditor.lede.${tab === 'spot' ? scope : tool}`)}</p>
        </div>
        <fieldset disabled={working !== null}>
          {hasVyr && (
            <Segments
              name={t('imageEditor.ways')}
              options={[
                { id: 'spot', label: t('imageEditor.tab.spot') },
                { id: 'adjust', label: t('imageEditor.tab.adjust') },
              ]}
              chosen={tab}
              onChoose={(chosen) => studio.choose({ tab: chosen, compare: false })}
            />
          )}
          <Sections studio={studio} />
          {studio.versions.length > 1 && <VersionRows studio={studio} />}
        </fieldset>
      </div>
      <footer className="ie-foot">
        {tab === 'spot' ? <DescribeActions studio={studio} /> : <AdjustActions studio={studio} />}
      </footer>
    </div>
  );
}

function DescribeActions({ studio: { scope, working, hindrance, runChange } }: { studio: Studio }): ReactNode {
  const { t } = useTranslation();
  // Scopes and kinds of work share the names `spot` and `whole`, so they compare directly. With
  // scope `spot`, working on `spot` makes the button busy, while working on `redraw` makes it
  // disabled.
  const isRunning = working === scope;
  return (
    <>
      <p className="ie-aside">{t('imageEditor.originalStays')}</p>
      <Button
        look="primary"
        busy={isRunning}
        disabled={!isRunning && (hindrance !== null || working !== null)}
        onClick={() => void runChange()}
      >
        {!isRunning && <AiMark eye="var(--ds-accent)" />}
        {t(`imageEditor.run.${scope}`)}
      </Button>
    </>
  );
}

function AdjustActions({ studio }: { studio: Studio }): ReactNode {
  const { t } = useTranslation();
  const { dirty, working, runSave } = studio;
  // `own` is the name of the work, not the argument of `runSave`: `replace` runs as `save`. While
  // a copy is being saved, its button is busy and the other disabled; when nothing runs, both are
  // disabled until something is dirty. In picture-versions.ts, putting back an earlier version's
  // bytes also runs as `save`.
  const stateOf = (own: typeof working) => ({
    busy: working === own,
    disabled: working !== own && (!dirty || working !== null),
  });
  return (
    <>
      <Button className="ie-reset" disabled={!dirty || working !== null} onClick={studio.resetAdjustments}>
        {t('imageEditor.reset')}
      </Button>
      <Button look="outline" {...stateOf('copy')} onClick={() => void runSave('copy')}>
        {t('imageEditor.saveCopy')}
      </Button>
      <Button look="primary" {...stateOf('save')} onClick={() => void runSave('replace')}>
        {t('imageEditor.save')}
      </Button>
    </>
  );
}

/** The newest first. */
function VersionRows({ studio }: { studio: Studio }): ReactNode {
  const { t } = useTranslation();
  const { versions, at, compare } = studio;
  // `goVersion` and `at` count from the oldest, so the indexes are taken here, before the order is
  // turned round. After going back and making another change, an index can stand for a different
  // version; the miniature then redraws because its source changed.
  const rows = versions.map(({ kind, instruction, picture }, index) => (
    <li key={index}>
      <button type="button" aria-current={index === at} onClick={() => void studio.goVersion(index)}>
        <Miniature source={picture.source} />
        <strong>{t(`imageEditor.version.${kind}`)}</strong>
        <span dir="auto">{instruction ?? t('imageEditor.pixels', { ...picture.natural })}</span>
      </button>
    </li>
  ));
  // Off at the original, which has no earlier version to be held against.
  const comparing = (
    <Button aria-pressed={compare} disabled={at === 0} onClick={() => studio.choose({ compare: !compare })}>
      {t('imageEditor.compare')}
    </Button>
  );
  // `reverse` works in place, which is fine for `rows`, an array made anew in each render.
  // Reversing `versions` itself would reorder the studio's own state.
  return (
    <PanelSection title={t('imageEditor.versions')} value={comparing}>
      <ol className="ie-versions">{rows.reverse()}</ol>
    </PanelSection>
  );
}

function Miniature({ source }: { source: Bitmap }): ReactNode {
  const canvas = useRef<HTMLCanvasElement>(null);
  // A layout effect draws before the browser paints, so no empty square flashes up. It runs again
  // only for another source; without a context the canvas stays blank.
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d', { willReadFrequently: true });
    if (context) drawCovering(context, source);
  }, [source]);
  return <canvas ref={canvas} width={80} height={80} />;
}
