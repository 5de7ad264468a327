// The end of the first run, which is the first search. It offers words of files that the person has just used: they are sure to
// be found. Others are offered only while hardly any of theirs are known.
import { Search } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { FoundPicture } from '../../pictures/scenes.tsx';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';
import { sampleQueries, searchFor } from './try-search.ts';

const MOST_CHIPS = 6;
const ENOUGH_OWN = 2;

export function ReadyStep({ env, t, end }: StepProps): ReactNode {
  const own = useOwnWords(env.host);
  const queries = own.length >= ENOUGH_OWN ? own : sampleQueries(t, MOST_CHIPS, own);
  const tryWith = (text: string): void => {
    end();
    searchFor(text);
  };
  return (
    <>
      <StepPage
        picture={<FoundPicture />}
        title={t('tmo.ready.title')}
        line={t('tmo.ready.line', { key: isAppleSystem(navigator) ? '⌘K' : 'Ctrl+K' })}
      >
        <div className="tmo-chips" role="group" aria-label={t('tmo.ready.try')}>
          {queries.map((query) => (
            <Chip key={query} data-testid="onboarding-try" onClick={() => tryWith(query)}>
              <Search size={14} aria-hidden="true" />
              <bdi>{query}</bdi>
            </Chip>
          ))}
        </div>
      </StepPage>
      <StepFoot
        go={t('tmo.ready.go')}
        onGo={() => tryWith('')}
        skip={t('tmo.ready.close')}
        onSkip={() => end()}
      />
    </>
  );
}

/** While the first files are being read, there are more of them with each moment. */
function useOwnWords({ mine, subscribe }: TeammateHost): readonly string[] {
  const [words, setWords] = useState<readonly string[]>([]);
  const hasNone = words.length === 0;
  useEffect(() => {
    if (!hasNone) return;
    let isShown = true;
    const read = (): void => {
      mine?.recent?.(MOST_CHIPS).then(
        (rows) => isShown && setWords(wordsOfFiles(rows)),
        () => {
          // The other words stand there.
        },
      );
    };
    read();
    const stop = subscribe((event) => event.type === 'mine-folders' && read());
    return () => {
      isShown = false;
      stop();
    };
  }, [mine, subscribe, hasNone]);
  return words;
}

/** Each once. Private files are named to nobody who looks over a shoulder. */
export function wordsOfFiles(rows: readonly Pick<FindRow, 'name' | 'sensitive'>[]): string[] {
  const harmless = rows.filter(({ sensitive = [] }) => sensitive.length === 0);
  return [...new Set(harmless.map(({ name }) => wordsOfName(name)).filter(Boolean))];
}

/** "Offer for Harbour Studio 2026-03.html" is looked for by "Offer Harbour". */
export function wordsOfName(name: string): string {
  const stem = name.replace(/\.[^.]{1,5}$/, '');
  const words = (stem.match(/\p{L}{2,}/gu) ?? [])
    .filter((word) => !/^[a-z]{2,3}$/.test(word))
    .slice(0, 2)
    .join(' ');
  // "IMG" is in the names of a thousand photos.
  return words.length > 3 ? words : '';
}
