// What the desktop lends the panel for the person's own files: dragging them out, handing them on, showing them.
import type { HandOff, ShareBridge, SummonBridge, ViewerRequest } from '#shared/shell/summon-bridge.ts';

declare global {
  interface Window {
    lxTeammateSummon?: SummonBridge;
  }
}

/** Where a dragged file has ended: in a place that said so, nowhere, or out of sight. */
export type DragLanding = 'copied' | 'moved' | 'none' | 'unseen';

export interface HomeFiles {
  dragOut(ref: string): Promise<DragLanding>;
  share?: ShareBridge;
  /** Doesn't wait for the viewer. */
  view(request: ViewerRequest): void;
  /** The viewer was left at this row. Gives the function that stops it. */
  onResume(hear: (index: number) => void): () => void;
}

/** Null where the window has no such bridge. */
export function homeFiles(): HomeFiles | null {
  const bridge = typeof window === 'undefined' ? undefined : window.lxTeammateSummon;
  if (!bridge?.dragOut) return null;
  return {
    dragOut: async (ref) => dragLanding(await bridge.dragOut!(ref)),
    ...(bridge.share && { share: mainWindowShare(bridge.share) }),
    view: (request) => bridge.view?.(request),
    onResume(hear) {
      if (!bridge.onEvent) return () => {};
      return bridge.onEvent((event) => {
        const { type, index } = Object(event) as { type?: unknown; index?: unknown };
        const isStep = type === 'resume' || type === 'viewer-step';
        if (isStep && Number.isInteger(index) && (index as number) >= 0) hear(index as number);
      });
    },
  };
}

/** No names of people go to the system from here, and none come back. */
export function mainWindowShare(share: ShareBridge): ShareBridge {
  return {
    ...share,
    handOff({ via, refs, subject }: HandOff) {
      return share.handOff({ via, refs, ...(subject && { subject }) });
    },
    contacts: {
      status: async () => 'unavailable',
      find: async () => [],
      decline: async () => {},
    },
    memory: async () => ({}),
    remember: async () => {},
  };
}

function dragLanding(told: unknown): DragLanding {
  if (told === 'copy' || told === 'copied' || told === 'link') return 'copied';
  if (told === 'move' || told === 'moved') return 'moved';
  return told === 'none' ? 'none' : 'unseen';
}
