// One run of a workflow as it stands on the service. Its socket says when to look again; what was missed while there was no
// connection is read at the next one.
import { isOver, type RunEvent, type WorkflowDefinition, type WorkflowRun } from '#shared/service/workflows.ts';
import { createStore, type Store } from '../../core/store.ts';
import { getRun, subscribeToRun } from './client.ts';

export interface FollowedState {
  run: WorkflowRun | null;
  definition: WorkflowDefinition | null;
  events: readonly RunEvent[];
  isLoading: boolean;
  /** Why the run could not be read, for as long as there is none to show. */
  lastError: string | null;
}

export interface FollowedRun {
  state: Store<FollowedState>;
  /** Settles when the run as it is now is in `state`, or can't be had. */
  look(): Promise<void>;
  close(): void;
}

const TELLS_MORE = ['RUN_COMPLETED', 'RUN_FAILED', 'STEP_STARTED', 'STEP_COMPLETED'];
const AGAIN_MS = 5000;

/** `onTerminal` hears once that the run is over, also when that was long ago. */
export function followRun(runId: string, onTerminal: (run: WorkflowRun) => void): FollowedRun {
  const state = createStore<FollowedState>({
    run: null,
    definition: null,
    events: [],
    isLoading: true,
    lastError: null,
  });
  let asked = 0;
  let taken = 0;
  let isTold = false;
  let isClosed = false;

  const look = async (): Promise<void> => {
    const mine = ++asked;
    try {
      const { run, definition, events } = await getRun(runId);
      // A slow answer is older than what is shown by now.
      if (isClosed || mine < taken) return;
      taken = mine;
      state.set({ run, definition, events: events ?? [], isLoading: false, lastError: null });
      if (!isOver(run.status) || isTold) return;
      isTold = true;
      onTerminal(run);
    } catch (error) {
      if (isClosed) return;
      const lastError = (error as Error).message;
      state.update((now) => (now.run ? now : { ...now, isLoading: false, lastError }));
    }
  };

  const socket = subscribeToRun(runId, (event) => {
    state.update((now) => ({ ...now, events: [...now.events, event] }));
    if (TELLS_MORE.includes(event.kind)) void look();
  });
  socket.on('connect', () => void look());
  // After a refusal and a goodbye from the service, the library itself gives up.
  const tryLater = () => setTimeout(() => isClosed || socket.active || socket.connect(), AGAIN_MS);
  socket.on('connect_error', () => socket.active || tryLater());
  socket.on('disconnect', (reason) => reason === 'io server disconnect' && tryLater());
  void look();

  return {
    state,
    look,
    close() {
      isClosed = true;
      socket.disconnect();
    },
  };
}
