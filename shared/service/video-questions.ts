// What is asked before a video is made: what it shows, how long it is, and who speaks.
import type { IntakeOption, IntakeQuestion } from './intake.ts';

export const VIDEO_TYPE_QID = 'video-type';
export const VIDEO_LENGTH_QID = 'video-length';
export const VIDEO_VOICE_QID = 'video-voice';

interface VideoOption extends IntakeOption {
  /** It only makes sense when something is attached. */
  withMaterial?: true;
  /**
   * One option of each question in `VIDEO_QUESTIONS` has it; `videoQuestionsFor` moves it when
   * something is attached.
   */
  recommended?: boolean;
}

export interface VideoQuestion extends IntakeQuestion {
  options: VideoOption[];
}

/** Their English stands here for whoever sends them on; the screens read the keys. */
export const VIDEO_QUESTIONS: readonly VideoQuestion[] = [
  {
    id: VIDEO_TYPE_QID,
    label: 'What kind of video?',
    labelKey: 'motion.askType',
    required: true,
    options: [
      { id: 'explainer', label: 'Explain a topic', labelKey: 'motion.typeExplainer', recommended: true },
      { id: 'how-to', label: 'Show how it is done', labelKey: 'motion.typeHowTo' },
      {
        id: 'summary',
        label: 'Sum up what is attached',
        labelKey: 'motion.typeSummary',
        withMaterial: true,
      },
    ],
  },
  {
    id: VIDEO_LENGTH_QID,
    label: 'How long?',
    labelKey: 'motion.askLength',
    required: true,
    options: [
      { id: 'brief', label: 'Half a minute', labelKey: 'motion.lengthBrief' },
      { id: 'short', label: 'A minute', labelKey: 'motion.lengthShort' },
      { id: 'standard', label: 'Two minutes', labelKey: 'motion.lengthStandard', recommended: true },
      { id: 'long', label: 'Four minutes', labelKey: 'motion.lengthLong' },
      { id: 'extended', label: 'Seven minutes', labelKey: 'motion.lengthExtended' },
      { id: 'full', label: 'Ten minutes', labelKey: 'motion.lengthFull' },
    ],
  },
  {
    id: VIDEO_VOICE_QID,
    label: 'Which voice?',
    labelKey: 'motion.askVoice',
    required: true,
    options: [
      { id: 'warm-female', label: 'A warm voice, female', labelKey: 'motion.voiceFemale', recommended: true },
      { id: 'warm-male', label: 'A warm voice, male', labelKey: 'motion.voiceMale' },
      { id: 'none', label: 'No voice', labelKey: 'motion.voiceNone' },
    ],
  },
];

/**
 * Fits the options to whether something is attached. For "video-type", `true` keeps all three and
 * recommends "summary" instead of "explainer"; `false` leaves "explainer", still recommended, and
 * "how-to".
 */
export function videoQuestionsFor({ withMaterial }: { withMaterial: boolean }): VideoQuestion[] {
  return VIDEO_QUESTIONS.map((question) => {
    // Length and voice come back as the very objects of `VIDEO_QUESTIONS`, so a caller that
    // changes them changes the list for everyone.
    if (!question.options.some((option) => option.withMaterial)) return question;
    // The mark is set anew on each copy, so that the old recommendation goes as the new one comes.
    const options = withMaterial
      ? question.options.map((option) => ({ ...option, recommended: option.withMaterial === true }))
      : question.options.filter((option) => !option.withMaterial);
    return { ...question, options };
  });
}

/**
 * These run while the module loads, so they have to stay below `VIDEO_QUESTIONS`; `isOptionOf`
 * itself is hoisted.
 */
export const isVideoTypeId = isOptionOf(VIDEO_TYPE_QID);
export const isVideoLengthChoiceId = isOptionOf(VIDEO_LENGTH_QID);
export const isVideoVoiceChoiceId = isOptionOf(VIDEO_VOICE_QID);

/**
 * Takes the ids from the full list, once: "summary" passes even when nothing is attached. An id
 * without a question throws at load.
 */
function isOptionOf(questionId: string): (value: unknown) => boolean {
  const ids = VIDEO_QUESTIONS.find(({ id }) => id === questionId)!.options.map(({ id }) => id);
  // The cast lets a value of any type be compared; one that isn't a string gives false.
  return (value) => (ids as unknown[]).includes(value);
}
