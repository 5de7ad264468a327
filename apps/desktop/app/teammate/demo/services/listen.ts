// Recordings that the demo's computer has still to listen to, and what its system lacks for some films.
import type { DecoderHint, ListenHost, ListeningState } from '#shared/teammate/records/listening.ts';
import { pause } from '../../../core/pause.ts';
import { type DemoGlobals, demoGlobals } from './demo-globals.ts';

export interface DemoListening extends ListenHost {
  /** `forgotten`: of so many recordings nothing is known any more. */
  set(on: boolean): Promise<ListeningState & { forgotten: number }>;
}

export interface DemoDecoderHint extends DecoderHint {
  manager?: string | null;
}

const FEDORA =
  'sudo dnf install https://mirrors.rpmfusion.org/free/fedora/rpmfusion-free-release-$(rpm -E %fedora).noarch.rpm && ' +
  'sudo dnf swap ffmpeg-free ffmpeg --allowerasing';

const HINTS: Readonly<Record<string, DemoDecoderHint>> = {
  windows: { os: 'windows', codec: 'hevc' },
  linux: { os: 'linux', codec: 'hevc', manager: 'apt', cmd: 'sudo apt install ffmpeg' },
  'linux-fedora': { os: 'linux', codec: 'hevc', manager: 'dnf', cmd: FEDORA },
  hdr: { os: 'windows', codec: 'hevc', why: 'hdr' },
  'linux-unknown': { os: 'linux', codec: 'hevc', manager: null, cmd: null },
};

export interface ListenStart {
  /** How many recordings are left, as the page's address says it. */
  left?: string | null;
  /** Which hint is shown, as the page's address says it. */
  decoder?: string | null;
}

export function mockListen({ left, decoder }: ListenStart, page: DemoGlobals = demoGlobals()): DemoListening {
  const hint = HINTS[decoder ?? ''];
  const state = { on: true, available: true, left: Math.max(0, Number(left) || 0), heard: 3, storeOpened: 0 };
  page.__tmListen = { state: () => ({ ...state }) };
  const now = () => ({
    on: state.on,
    available: state.available,
    left: state.on ? state.left : 0,
    ...(state.on && state.left > 0 && { speech: { state: 'reading' as const, left: state.left } }),
    ...(hint && { decoder: { waiting: 7, hint: { ...hint } } }),
  });
  return {
    get: async () => now(),
    async set(on) {
      await pause(120);
      const forgotten = on ? 0 : state.heard;
      state.on = on;
      if (!on) state.heard = 0;
      return { ...now(), forgotten };
    },
    ...(hint?.os === 'windows' &&
      !hint.why && {
        async openDecoder() {
          state.storeOpened++;
        },
      }),
  };
}
