// The end of the first run, which is the first search. Files that the person has just used stand first: they are sure to be found.
import { Search } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { FoundPicture } from '../../pictures/scenes.tsx';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';
import { sampleQueries, searchFor } from './try-search.ts';

const OWN_WORDS = 3;
const MOST_CHIPS = 6;

export function ReadyStep({ env, ot, end }: StepProps): ReactNode {
  const own = useOwnWords(env.host.mine);
  const queries = [...new Set([...own, ...sampleQueries(ot)])].slice(0, MOST_CHIPS);
  const tryWith = (text: string): void => {
    end();
    searchFor(text);
  };
  return (
    <>
      <StepPage
        picture={<FoundPicture />}
        title={ot('tmo.ready.title')}
        line={ot('tmo.ready.line', { key: isAppleSystem(navigator) ? '⌘K' : 'Ctrl+K' })}
      >
        <div className="tmo-chips" role="group" aria-label={ot('tmo.ready.try')}>
          {queries.map((query) => (
            <Chip key={query} data-testid="onboarding-try" onClick={() => tryWith(query)}>
              <Search size={14} aria-hidden="true" />
              <bdi>{query}</bdi>
            </Chip>
          ))}
        </div>
      </StepPage>
      <StepFoot
        go={ot('tmo.ready.go')}
        onGo={() => tryWith('')}
        skip={ot('tmo.ready.close')}
        onSkip={() => end()}
      />
    </>
  );
}

function useOwnWords(mine: MineHost | undefined): readonly string[] {
  const [words, setWords] = useState<readonly string[]>([]);
  useEffect(() => {
    let isShown = true;
    mine?.recent?.(OWN_WORDS).then(
      (rows) => isShown && setWords(rows.map(({ name }) => wordsOfName(name)).filter(Boolean)),
      () => {
        // The other words stand there.
      },
    );
    return () => {
      isShown = false;
    };
  }, [mine]);
  return words;
}

/** "Offer Harbour Studio 2026-03.html" is looked for by "Offer Harbour". */
export function wordsOfName(name: string): string {
  const stem = name.replace(/\.[^.]{1,5}$/, '');
  const words = (stem.match(/\p{L}{2,}/gu) ?? []).slice(0, 2).join(' ');
  // "IMG" is in the names of a thousand photos.
  return words.length > 3 ? words : '';
}
