// Goes on from the answers to the run: for whoever waits for them, or for the door that the request came through.

import { parentOf } from '#shared/files/drive-path.ts';
import type { IntakeAnswers } from '#shared/service/intake.ts';
import { KIND_NAMES, kindNamed } from '../../core/kinds/kinds.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { changedFromDefaults } from '../../create/intake/answers.ts';
import { recordFlowAction } from '../../create/run-log/run-log.ts';
import { NO_ANSWERS } from '../../generation/intake/chips.ts';
import { defaultAnswers } from '../../generation/intake/directives.ts';
import type { IntakeResult } from '../../generation/intake/intake-overlay.tsx';
import { videoKindAnswers } from '../../generation/intake/kind-answers.ts';
import { changeAsAsked } from '../ai-runs/asked-change.ts';
import { isAnotherRunning } from '../ai-runs/run-steps.ts';
import { giveAnswers } from './ask-before.ts';
import { consumeAskedMaterials } from './attached-materials.ts';
import type { AiFolderRequest } from './create-panel.ts';
import { endCreateFlow } from './end-create-flow.ts';
import { type ChatBuild, chatBuild, writeChatBuild } from './flow/chat-host.ts';
import { createFlow } from './flow/flow-state.ts';
import { type Intake, intake, NO_INTAKE } from './flow/intake.ts';
import { sendRequest } from './panel/send-request.ts';

export async function onIntakeBuild(result: IntakeResult): Promise<void> {
  // Kept before the intake is emptied below; the run is built from this copy.
  const about = intake.get();
  // Has to come before the intake is emptied. Whoever waits in ask-before.ts listens to the intake
  // and takes a prompt of null for leaving: they would get null instead of the answers, and the
  // flow would end as cancelled.
  const isWaited = giveAnswers(result);
  writeChatBuild();
  intake.set(NO_INTAKE);
  recordChanges(result);
  // Whoever waited carries on with the answers themselves; a run from here would be a second one.
  if (isWaited) return;
  // Noted before the run, so that a build which takes its place meanwhile isn't ended by mistake.
  const build = chatBuild.get();
  await runAsked(about, result);
  endUnbegun(build);
}

/** Another run was at work. The conversation offers to take the build up again. */
function endUnbegun(build: ChatBuild | null): void {
  const now = chatBuild.get();
  // The same instance has to be there still and not ended. With no build before and none now,
  // there is nothing to end.
  const isWaiting = now !== null && now.instance === build?.instance && !now.ended;
  if (isWaiting && !createFlow.get().run) endCreateFlow({ reason: 'not-begun', cancelled: true });
}

/** How well the proposals fit, as numbers. */
function recordChanges({ intake: asked, answers: now }: IntakeResult): void {
  if (!asked) return;
  // Lays features and widgets into one record, so that defaults and answers are compared in the
  // same shape. A widget wins over a feature with the same key.
  const withExtras = (given: IntakeAnswers) => ({ ...given, extras: { ...given.features, ...given.widgets } });
  const defaults = withExtras(defaultAnswers(asked, NO_ANSWERS));
  const changes = changedFromDefaults({ questions: asked.questions, defaults, now: withExtras(now) });
  recordFlowAction('intake_answers', changes);
}

async function runAsked(about: Intake, result: IntakeResult): Promise<void> {
  const { agentContext, visualFormat } = about;
  const prompt = about.prompt ?? '';
  const isVideo = about.contentIntent === 'video';
  if (isVideo || about.contentIntent === 'images') {
    // Pages see to it themselves.
    if (isAnotherRunning()) return;
    return isVideo ? makeVideo(about, result) : drawPicture(about, result);
  }
  // Here the path is that of a page, so this case leaves before the path could be taken for a
  // folder.
  if (agentContext?.kind === 'file-agent') {
    return changeAsAsked(agentContext.path, prompt, result.aiPrompt);
  }
  const beside = about.presentationContext && parentOf(about.presentationContext.path);
  // The first place that is set wins: the agent's, then the new item's, then the pictures'. With
  // ?? even an empty string counts as set; only the last step passes over an empty one, to the
  // workspace's slug.
  const folderPath =
    agentContext?.path ??
    about.newItemContext?.folderPath ??
    about.pictureFolder ??
    (beside || activeWorkspace.get()?.slug || '');
  const intended = kindNamed('intent', about.contentIntent ?? '');
  // The agent's own format comes first, then the one of the intake, then the one that belongs to
  // the intent. All three give way to 'presentation' when there is a folder beside a page.
  const format = agentContext?.visualFormat ?? visualFormat ?? (intended && KIND_NAMES[intended].format);
  const request: AiFolderRequest = {
    folderPath,
    changesFolder: agentContext?.kind === 'folder-edit',
    cowrites: about.cowrites,
    visualFormat: beside ? 'presentation' : format,
  };
  const { dataGrounding: data } = about;
  const collected = data && `Collected data (${data.publicId}):\n${data.liveData}`;
  // Missing parts drop out, and a blank line separates the rest: 'Make pages, short ones' with the
  // findings '## Hard: q2' becomes 'Make pages, short ones\n\n## Hard: q2'.
  const aiPrompt = [result.aiPrompt, agentContext?.responsesInsightsGrounding, collected]
    .filter(Boolean)
    .join('\n\n');
  // aiPrompt stands after the spread so that it replaces the one in the result.
  await sendRequest(request, prompt, { ...result, aiPrompt });
}

async function drawPicture(about: Intake, { aiPrompt, folderName }: IntakeResult): Promise<void> {
  const request = about.prompt?.trim() ?? '';
  const { runPictureOnStream } = await import('./stream/picture-run.ts');
  await runPictureOnStream({
    request,
    aiPrompt,
    name: folderName,
    folderPath: mediaPlace(about),
    format: about.imageSubtype ?? undefined,
  });
}

/** The folder for pictures and films. */
function mediaPlace({ newItemContext, pictureFolder }: Intake): string {
  // Unlike in runAsked, an empty folder path is passed over here, because || is used.
  return newItemContext?.folderPath || pictureFolder || activeWorkspace.get()?.slug || '';
}

async function makeVideo(
  about: Intake,
  { intake: asked, answers: given, folderName }: IntakeResult,
): Promise<void> {
  // What was typed as another answer wins over a free answer to the same question; '' when there
  // is neither.
  const textOf = (id: string) => given.otherAnswers[id] || given.freeAnswers[id] || '';
  const settled = asked?.settled ?? {};
  const answers = videoKindAnswers({ picked: given.answers, settled, textOf, note: '' });
  const folderPath = mediaPlace(about);
  // A request of nothing but spaces counts as none, and the topic from the answers steps in.
  const request = about.prompt?.trim() || answers.topic || '';
  // This takes the files away from the composer. A request refused because of another run never
  // gets here, so its files stay attached.
  const { materialIds } = await consumeAskedMaterials();
  const { runVideoOnStream } = await import('./stream/video-run.ts');
  const names = { name: folderName, projectName: asked?.projectName };
  await runVideoOnStream({ request, folderPath, ...names, answers, materialIds });
}
