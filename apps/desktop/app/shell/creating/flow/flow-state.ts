// What a create session holds between its intake and its end. The screens of the flow fill it in; it ends all at once.
import { createStore } from '../../../core/store.ts';
import type { WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import type { KitPickerState, KitSearchState } from '../../../create/gallery/gallery-state.ts';

/** The run that the generation stream shows. */
export interface StreamRun {
  prompt: string;
  /** It is there to be written in, and opens so. */
  toWrite?: boolean;
  /** Of a picture: the request with what was answered about it. */
  details?: string;
  /** The folder that it builds; null until that is known. */
  folder: string | null;
  /** "page", "video", "images" or "audio". */
  kind: string;
  /** What was attached to the request. */
  materialIds?: readonly string[];
  /** A site of the feed is being made the person's own. */
  customize?: CustomizeDetails;
}

export interface CustomizeDetails {
  /** The name of the workspace that it goes into, when the person has chosen one. */
  workspace?: string;
  /** It waits for that choice; this asks again. */
  choose?: (() => void) | null;
}

/** How the stream's run has ended. */
export interface DoneRecord {
  openPath: string | null;
  failed: boolean;
  /** "cancelled" for a run that was stopped. */
  failCode: string | null;
  resumable: boolean;
}

export interface CreateFlow {
  run: StreamRun | null;
  done: DoneRecord | null;
  fromFeed: boolean;
  /** The pictures that the run has drawn, as drive paths. */
  pictures: readonly string[] | null;
  /** `before` are the names that the folder held before the run; null when nobody knows. */
  pictureRun: { folder: string; before: readonly string[] | null } | null;
  videoRun: { land(openPath: string | null, isInChat: boolean): void; cancelLanding(): void } | null;
  /** A search for designs is on. */
  kitSearch: KitSearchState | null;
  /** The designs that a person chooses from. */
  kitPicker: KitPickerState | null;
}

export const NO_FLOW: CreateFlow = {
  run: null,
  done: null,
  fromFeed: false,
  pictures: null,
  pictureRun: null,
  videoRun: null,
  kitSearch: null,
  kitPicker: null,
};

export const createFlow = createStore(NO_FLOW);

export function setFlow(change: Partial<CreateFlow>): void {
  createFlow.update((now) => ({ ...now, ...change }));
}

/** The question which workspace to build in, while it is asked. */
export const workspacePicker = createStore<{
  onPick(workspace: WorkspaceSummary): void;
  onCancel(): void;
} | null>(null);

export function cancelWorkspacePicker(): void {
  const picker = workspacePicker.get();
  workspacePicker.set(null);
  picker?.onCancel();
}

/** The designs that the gallery offers. Cancelling answers the build that waited for the choice, if there is one. */
export const galleryOffer = createStore<{ cancel(): { stop(): void } | null } | null>(null);

/** The build to come back to; it is parked while it goes on with the overlay closed. */
export const rememberedBuild = createStore<{ run: StreamRun; cs: string | null } | null>(null);
