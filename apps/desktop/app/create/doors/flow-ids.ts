// The names of a create run: which flow it follows, which door it came through, and what the run log calls it.
import { CREATE_KINDS, type CreateKindKey, KIND_NAMES, kindNamed } from '../../core/kinds/kinds.ts';

/** Explainers are videos here. */
export type DoorKind = Exclude<CreateKindKey, 'explainer'> | 'video';

/** What a generation is asked to be, as far as its names depend on it. */
export interface RunShape {
  /** A flow that was chosen by hand; it wins over everything else. */
  manual?: string | null;
  video?: boolean;
  audio?: boolean;
  images?: boolean;
  imageSubtype?: string | null;
  customize?: boolean;
  fileEdit?: boolean;
  folderEdit?: boolean;
  feed?: boolean;
  visualFormat?: string | null;
  contentIntent?: string | null;
}

export const DOOR_FLOW = Object.fromEntries(
  CREATE_KINDS.map((kind) => [doorKind(kind), KIND_NAMES[kind].flow]),
) as Record<DoorKind, string>;

/** The flow's id. What the run is comes before what it was asked to look like. */
export function resolveStreamProfile(run: RunShape): string {
  if (run.manual) return run.manual;
  if (run.video) return DOOR_FLOW.video;
  if (run.audio) return DOOR_FLOW.audio;
  if (run.images) return DOOR_FLOW[pictureDoor(run)];
  if (run.customize) return 'ai-customize';
  if (run.fileEdit) return 'ai-edit-page';
  if (run.folderEdit) return 'ai-folder-edit';
  if (run.feed) return 'ai-feed';
  const door = pageDoor(run);
  return door ? DOOR_FLOW[door] : 'ai-create';
}

export function doorKindOf(run: RunShape): DoorKind | null {
  const { contentIntent } = run;
  if (contentIntent === 'images') return pictureDoor(run);
  return contentIntent === 'video' || contentIntent === 'audio' ? contentIntent : pageDoor(run);
}

/** A run of no particular kind is logged as the kind of its door. */
export function loggedFlowId(profile: string, door: DoorKind | null): string {
  if (!door || door === 'video' || door === 'audio') return profile;
  const isPictureDoor = door === 'image' || door === 'infographic';
  const general = isPictureDoor ? ['image-ai', 'infographic-ai'] : ['ai-folder-edit', 'ai-create'];
  return general.includes(profile) ? DOOR_FLOW[door] : profile;
}

function pageDoor({ visualFormat, contentIntent }: RunShape): DoorKind | null {
  const kind = kindNamed('format', visualFormat ?? '');
  if (kind && !KIND_NAMES[kind].intent) return doorKind(kind);
  return contentIntent === 'form' ? contentIntent : null;
}

function doorKind(kind: CreateKindKey): DoorKind {
  return kind === 'explainer' ? 'video' : kind;
}

function pictureDoor({ imageSubtype }: RunShape): DoorKind {
  return imageSubtype === 'infographic' ? 'infographic' : 'image';
}
