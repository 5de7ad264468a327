// Asks what the AI shall look for in the answers.
import { type Dispatch, type ReactNode, type SetStateAction, useEffect, useState } from 'react';
import { type AnalysisRequest, REQUEST_PREFIX } from '#shared/responses/analysis-runs.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { sendOnEnter } from '../../core/kit/request/request-field.tsx';
import { ANALYSIS_WORDS_KEY } from '../../core/session/kept-of-person.ts';
import { session } from '../../core/session/session.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { MaterialsBar } from '../../create/materials/materials-bar.tsx';
import { ChartGlyph } from '../auto-loop/glyphs.tsx';
import { ANALYSIS_PRESETS } from './presets.ts';

/**
 * The chosen materials are held by the parent: the form shows them, reports changes and sends them
 * along, but keeps none itself. Without a `wsSlug` there is no bar to choose them from.
 */
export interface AskFormProps {
  /** Of the scope, whose unsent words are kept. */
  base: string;
  wsSlug?: string;
  materialIds: readonly string[];
  onMaterialIds(ids: readonly string[]): void;
  /** True when it was started. */
  onStart(request: AnalysisRequest): Promise<boolean>;
}

/**
 * In characters, and for the typed words alone: the prefix that goes before them is added later
 * and isn't counted.
 */
const MOST_WORDS = 4000;

export function AskForm({ base, wsSlug, materialIds, onMaterialIds, onStart }: AskFormProps): ReactNode {
  const { t } = useTranslation();
  // The key holds both the person and the scope, so unsent words don't turn up in another scope or
  // for another account on the same device.
  const [words, setWords] = useKeptWords(`${ANALYSIS_WORDS_KEY}${session.get().user?.id}:${base}`);
  const [presetId, setPresetId] = useState(ANALYSIS_PRESETS[0]!.id);
  const [isStarting, setStarting] = useState(false);
  // Always found, since `presetId` starts as an id of this list and is only ever set to another
  // one of it.
  const preset = ANALYSIS_PRESETS.find(({ id }) => id === presetId)!;
  const wish = words.trim();
  // Somebody's own words say what a general report is about; a report for each person heeds them too.
  const isChosen = (id: string) => id === presetId && (!wish || preset.mode === 'growth');
  const start = async (): Promise<void> => {
    // The keyboard starts a request without going through the button, so the button's busy look
    // alone wouldn't stop a second one.
    if (isStarting) return;
    setStarting(true);
    // Typed words take the place of the preset's prompt. With 'hard' chosen and "Why q2?" typed,
    // the mode stays general, `preset` is null and the prompt is the prefix and "Why q2?". With
    // 'perRespondent' the preset's id is sent too.
    const isStarted = await onStart({
      mode: preset.mode,
      preset: isChosen(presetId) ? presetId : null,
      materialIds,
      prompt: REQUEST_PREFIX + (wish || preset.prompt),
    });
    setStarting(false);
    // The next question may be there already.
    if (isStarted) setWords((now) => (now === words ? '' : now));
  };
  return (
    <form
      className="an-ask"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        void start();
      }}
    >
      <h2>{t('analysis.ask')}</h2>
      <p>{t('analysis.askLede')}</p>
      <div className="an-presets">
        {ANALYSIS_PRESETS.map(({ id, label, mode }) => (
          <Chip
            key={id}
            isChosen={isChosen(id)}
            onClick={() => {
              setPresetId(id);
              // Words left standing would win over the preset just clicked, and its chip wouldn't
              // show as chosen. A growth preset works together with the words, so they stay.
              if (mode === 'general') setWords('');
            }}
          >
            {t(label)}
          </Chip>
        ))}
      </div>
      <textarea
        className="ds-field"
        rows={2}
        maxLength={MOST_WORDS}
        dir="auto"
        value={words}
        placeholder={t('analysis.ownWords')}
        aria-label={t('analysis.ownWords')}
        onChange={(event) => setWords(event.target.value)}
        onKeyDown={sendOnEnter(() => void start())}
      />
      <div className="an-send">
        {wsSlug && (
          <MaterialsBar wsSlug={wsSlug} selectedIds={materialIds} onSelectedIdsChange={onMaterialIds} />
        )}
        <Button look="primary" type="submit" busy={isStarting} testId="analysis-start">
          <ChartGlyph />
          {t('analysis.start')}
        </Button>
      </div>
    </form>
  );
}

/** What was typed and not sent is there again after a reload. */
function useKeptWords(key: string): [string, Dispatch<SetStateAction<string>>] {
  const [words, setWords] = useState(() => deviceStorage()?.getItem(key) ?? '');
  useEffect(() => {
    try {
      // Emptied words take their entry away, so nothing is left behind on the device once a
      // request was sent.
      if (words) deviceStorage()?.setItem(key, words);
      else deviceStorage()?.removeItem(key);
    } catch {
      // A full device keeps no words.
    }
  }, [key, words]);
  return [words, setWords];
}
