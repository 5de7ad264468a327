/*
 * Shows how many designs each language has and starts the translation of one language or of all.
 * The status is asked for again each second while a row is running, and not otherwise. A start
 * therefore asks once more itself, and that answer sets the following going. Until a first status
 * has come, nothing is drawn.
 */
import { type ReactNode, useState } from 'react';
import type { KitTranslation, KitTranslationAnswer } from '#shared/service/admin/template-kits.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { errText } from '../../core/service/network-error.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { MeterBar } from '../charts/meter-bar.tsx';
import { Panel } from '../kit/pieces.tsx';
import { adminFetch } from '../requests/admin-fetch.ts';
import { API, askKits, posting } from './kit-requests.ts';

const FOLLOWED_MS = 1000;
const names = new Intl.DisplayNames('en', { type: 'language' });

/** How far the designs are translated, and starting what is missing. */
export function TranslateKits({ onError }: { onError(error: string | null): void }): ReactNode {
  const [busy, setBusy] = useState<string | null>(null);
  const status = useAnswer(
    'kit translation',
    'translation',
    (signal) => askKits<KitTranslation[]>('/translation', { signal }),
    (failure) => errText(failure, 'No answer'),
    { againMs: (rows) => (rows.some(({ isRunning }) => isRunning) ? FOLLOWED_MS : null) },
  );
  async function xlateAct(path: string, language?: string): Promise<void> {
    if (busy) return;
    // Without a language the key ends in a dash, 'xlate-start-', which is the button for all; with
    // 'ja' it is 'xlate-start-ja'. The buttons compare these exact strings.
    setBusy(`xlate-${path}-${language ?? ''}`);
    onError(null);
    try {
      const answer = await adminFetch(`${API}/translation/${path}`, posting(language ? { language } : {}));
      const { started, reason } = (await answer.json()) as Partial<KitTranslationAnswer>;
      const refused = reason || (answer.ok ? null : `HTTP ${answer.status}`);
      // A reason beside a confirmed start is no failure. A bad status without a reason reads as
      // 'HTTP 503', for example.
      if (refused && started !== true) onError(refused);
      await status.again();
    } catch (error) {
      onError(errText(error, 'No answer'));
    }
    setBusy(null);
  }
  if (!status.answer) return null;
  return (
    <Panel
      title="Translation"
      subtitle="The designs’ own words"
      actions={
        <Button look="outline" busy={busy === 'xlate-start-'} onClick={() => void xlateAct('start')}>
          Translate all
        </Button>
      }
    >
      <ul className="sat-languages">
        {status.answer.map(({ language, done, total, isRunning }) => (
          <li key={language}>
            <MeterBar label={names.of(language)!} value={done} max={total} valueNote={`of ${total}`} />
            {done < total && (
              <Button
                look="outline"
                busy={isRunning || busy === `xlate-start-${language}`}
                aria-label={`Translate into ${names.of(language)}`}
                onClick={() => void xlateAct('start', language)}
              >
                Translate
              </Button>
            )}
          </li>
        ))}
      </ul>
    </Panel>
  );
}
