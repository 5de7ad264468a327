// What the doors hand to the create intake. It is open while it has a prompt.
import { afterMove } from '#shared/files/drive-path.ts';
import { createStore } from '../../../core/store.ts';

/** The page or folder that the request is about. */
export interface AgentContext {
  kind: 'file-agent' | 'folder-edit';
  path: string;
  aiPrompt: string;
  visualFormat?: string | null;
  contentIntent?: string | null;
  offerDesign?: boolean;
  /** A small request may be answered by changing a part of the page. */
  tryScope?: boolean;
  /** What an analysis of answers has found: the new pages build on it. */
  responsesInsightsGrounding?: string;
}

export interface Intake {
  prompt: string | null;
  /** It asks which workspace to build in. */
  asksWorkspace: boolean;
  agentContext: AgentContext | null;
  contentIntent: string | null;
  imageSubtype: string | null;
  visualFormat: string | null;
  /** Answers that it need not ask for. */
  givenAnswers: { projectName: string } | null;
  /** The person writes it themselves, with Vyr beside them. */
  cowrites: boolean;
  /** Where pictures, films and sound go. */
  pictureFolder: string | null;
  /** The page that a presentation is put into. */
  presentationContext: { path: string } | null;
  /** The item that was named in the dialog for a new one. */
  newItemContext: { folderPath: string; name: string; template?: string } | null;
  /** The dataset that it builds on, with what that holds now. */
  dataGrounding: { publicId: string; liveData: string } | null;
}

export const NO_INTAKE: Intake = {
  prompt: null,
  asksWorkspace: false,
  agentContext: null,
  contentIntent: null,
  imageSubtype: null,
  visualFormat: null,
  givenAnswers: null,
  cowrites: false,
  pictureFolder: null,
  presentationContext: null,
  newItemContext: null,
  dataGrounding: null,
};

/** Whoever draws a door to the intake asks first whether it has this screen. */
export const INTAKE_SCREEN = 'createIntake';

export const intake = createStore(NO_INTAKE);

export function setIntake(change: Partial<Intake>): void {
  intake.update((now) => ({ ...now, ...change }));
}

/** A text opens the intake, null closes it. */
export function setIntakePrompt(prompt: string | null): void {
  setIntake({ prompt });
}

/** An item has another path: what is asked about is made or changed where that is once the answers are given. */
export function moveIntake(from: string, to: string): void {
  const now = intake.get();
  if (now.prompt === null) return;
  const { agentContext, presentationContext, newItemContext, pictureFolder } = now;
  const moved = (path: string) => afterMove(path, from, to);
  setIntake({
    agentContext: agentContext && { ...agentContext, path: moved(agentContext.path) },
    presentationContext: presentationContext && { path: moved(presentationContext.path) },
    newItemContext: newItemContext && { ...newItemContext, folderPath: moved(newItemContext.folderPath) },
    pictureFolder: pictureFolder && moved(pictureFolder),
  });
}
