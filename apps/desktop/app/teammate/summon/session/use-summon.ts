// The state behind the summon panel: what is typed, what it finds, and whom it would ask.
import { useCallback, useState } from 'react';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type MineSearch, useMineSearch } from './use-mine-search.ts';

export interface SummonState extends Pick<MineSearch, 'mine' | 'isFailed' | 'expand'> {
  text: string;
  setText(text: string): void;
}

export function useSummon(host: TeammateHost): SummonState {
  const [text, setTyped] = useState('');
  const { mine, isFailed, search, expand } = useMineSearch(host);
  const setText = useCallback(
    (typed: string): void => {
      setTyped(typed);
      search(typed.trim(), { typed: true });
    },
    [search],
  );
  return { text, setText, mine, isFailed, expand };
}
