// The teammate's state and what can be done, as its screens are given them.
import { useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from '../../core/store.ts';
import type { TeammateHost } from '../hosts/teammate-host.ts';
import type { TeammateState } from './model-state.ts';
import { createTeammateModel, type ModelOptions, type TeammateActions } from './teammate-model.ts';

export interface TeammateModel {
  state: TeammateState;
  actions: TeammateActions;
}

/** One model for each host, for as long as the screen stands. */
export function useTeammate(host: TeammateHost, options: ModelOptions = {}): TeammateModel {
  const first = useRef(options);
  const [made, setMade] = useState(() => ({ host, model: createTeammateModel(host, first.current) }));
  let { model } = made;
  if (made.host !== host) {
    model = createTeammateModel(host, options);
    setMade({ host, model });
  }
  useEffect(() => model.start(), [model]);
  const state = useStore(model.store);
  return useMemo(() => ({ state, actions: model.actions }), [state, model]);
}
