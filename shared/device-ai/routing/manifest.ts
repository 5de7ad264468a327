// Which AI calls this computer's own model can answer, and who answers a call: the service, this computer, or nobody.
// In Private Mode nothing leaves the computer.
import { AC_CALL } from './call-ids.ts';

export type RouteTarget = 'server' | 'device' | 'unavailable';

/** How the model answers a call. */
export interface DeviceCall {
  maxTokens: number;
  temperature: number;
}

/**
 * Being listed with `device` is what lets a call run here. Ids without an entry can only go to the
 * service.
 */
export interface RoutingManifest {
  /** By call id. A call with `device` can run on this computer. */
  calls: Readonly<Record<string, { device?: DeviceCall }>>;
}

/**
 * `online` is also false while the service is held to be unreachable after a failure.
 * `deviceModelReady` matters only when the service is ruled out, so the routing client leaves it
 * false otherwise and spares itself the question.
 */
export interface RoutingFlags {
  privateMode: boolean;
  online: boolean;
  deviceModelReady: boolean;
}

export function resolveRouteTarget(
  manifest: RoutingManifest,
  callId: string,
  flags: RoutingFlags,
): RouteTarget {
  // Private Mode outweighs the connection: with it on, no call gets 'server', however good the
  // connection is.
  if (!flags.privateMode && flags.online) return 'server';
  // Needs both an entry and a ready model. 'doc.cite-lookup' has no entry, so offline it is
  // 'unavailable' even with the model running, while online it goes to the service like the rest.
  return manifest.calls[callId]?.device && flags.deviceModelReady ? 'device' : 'unavailable';
}

const call = (maxTokens: number, temperature: number) => ({ device: { maxTokens, temperature } });

/**
 * `as const` keeps the ids as literal types for `DeviceCallId`, and `satisfies` checks the shape
 * without widening them. The ids must match what `deviceCallId` builds from a route, or the call
 * is not found.
 */
export const routingManifest = {
  calls: {
    'chat.assistant': call(2000, 0.6),
    'chat.page-edit-inline': call(4096, 0.2),

    'element-create.chart': call(2000, 0.3),
    'element-create.custom': call(4096, 0.4),
    'element-create.diagram': call(2000, 0.3),
    'element-create.figure': call(2000, 0.3),
    'element-create.form': call(2000, 0.3),
    'element-create.game': call(4096, 0.4),
    'element-create.quiz': call(3000, 0.4),
    'element-create.simulation': call(4096, 0.4),
    'element-create.table': call(2000, 0.3),

    [AC_CALL.word]: call(24, 0.2),
    [AC_CALL.sentence]: call(72, 0.3),
    [AC_CALL.paragraph]: call(320, 0.4),
    [AC_CALL.nextBlock]: call(320, 0.4),
    [AC_CALL.nextBlockGap]: call(320, 0.4),
    [AC_CALL.nextBlockAsked]: call(320, 0.4),
    [AC_CALL.nextBlockBoxes]: call(400, 0.4),
    [AC_CALL.smartIdeas]: call(90, 0.4),
    [AC_CALL.describe]: call(90, 0.4),
    'autocomplete.outline-start': call(700, 0.4),

    'page-intelligence.name': call(40, 0.2),
    'page-intelligence.look': call(500, 0.3),
    'page-intelligence.next-step': call(300, 0.5),
    'page-intelligence.start': call(400, 0.5),

    'doc.proofread': call(4000, 0),
    'doc.define': call(500, 0.2),
    'doc.translate': call(3000, 0.2),
    'diagram.connect': call(700, 0.1),
    'diagram.next': call(80, 0.4),

    'create.doc-section': call(1500, 0.5),
    'create.capture-page': call(3000, 0.5),
    'create.web-page': call(3000, 0.5),
    'create.deck-slides': call(3000, 0.5),

    'image-gen.draw': call(300, 0.5),
    'image-gen.prompt': call(300, 0.5),
    'audio.script': call(2000, 0.6),
    'audio.record': call(2000, 0.6),
    'audio.transcribe': call(0, 0),
    'slides-video.motion': call(2000, 0.3),
    'slides-video.script': call(2000, 0.5),
  },
} as const satisfies RoutingManifest;

export type DeviceCallId = keyof typeof routingManifest.calls;
