// The end of the first run, which is the first search. It offers words of files that the person has just used: they are sure to
// be found. Others are offered only while hardly any of theirs are known.
import { Search } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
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
      Promise.all([mine?.recent?.(MOST_CHIPS) ?? [], import('./own-words.ts')]).then(
        ([rows, { wordsOfFiles }]) => isShown && setWords(wordsOfFiles(rows)),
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
