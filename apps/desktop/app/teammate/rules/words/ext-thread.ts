import type { TeammateThread, ThreadKind } from '../../thread/view-model/thread.ts';

/** What the rules area needs to know of a thread. */
export interface ExtThread {
  key: string;
  kind: ThreadKind;
  personId?: string;
  /** Files of the person's own are asked for here. */
  ownerSide: boolean;
  askIds: string[];
  targetIds: string[];
  /** Another device of the person asks. */
  askingDevice: boolean;
}

export function extThreadOf({ key, kind, userId, received, askingDeviceId }: TeammateThread): ExtThread {
  return {
    key,
    kind,
    ...(userId && { personId: userId }),
    ownerSide: kind === 'self' || received.length > 0,
    askIds: received.map(({ id }) => id),
    targetIds: received.flatMap(({ target }) => (typeof target?.id === 'string' ? target.id : [])),
    askingDevice: askingDeviceId !== undefined,
  };
}
