// Sample questions for each kind of thing that can be made, and for changes of a folder. A change of one page is begun at once.
import type { IntakeEvent, IntakeFeature, IntakeOption, IntakeQuestion } from '#shared/service/intake.ts';
import { videoQuestionsFor } from '#shared/service/video-questions.ts';

/**
 * The fields are mostly unknown because they come straight from the JSON of a request;
 * questionsFor checks or converts them before use.
 */
interface Asked {
  prompt?: unknown;
  contentIntent?: unknown;
  visualFormat?: unknown;
  agentContext?: { kind?: string } | null;
  materialIds?: unknown;
}

/**
 * A short notation that questionsFor unfolds into events. The options of a question stand in one
 * string, parted by "|", and what stands in the last place is spread over the finished question.
 */
interface Sample {
  /** "*" before an option recommends it. */
  questions: [id: string, label: string, short: string, options: string, more?: Partial<IntakeQuestion>][];
  features?: [label: string, descriptor: string][];
  widgets?: IntakeFeature[];
  makes?: string;
}

const SEVERAL = { multiSelect: true };
const MUST = { required: true };

const SAMPLES: Record<string, Sample> = {
  document: {
    questions: [
      ['readers', 'Who is going to read it?', 'For', '*Our team|Customers|Neighbours|Everybody', MUST],
      ['parts', 'What should it cover?', 'Covers', '*Where we stand|*What comes next|Costs|Risks', SEVERAL],
      ['tone', 'How should it sound?', 'Tone', '*Plain|Warm|Formal'],
    ],
    makes: 'one',
  },
  presentation: {
    questions: [
      ['occasion', 'Where will you show it?', 'Occasion', '*In a meeting|On a stage|To be read alone', MUST],
      ['content-mode', 'How much text do you want on the slides?', 'Text', '*A few words|Whole sentences'],
      ['parts', 'Which parts should it have?', 'Parts', '*The idea|*Numbers|Pictures|Next steps', SEVERAL],
    ],
    makes: 'one',
  },
  spreadsheet: {
    questions: [
      ['purpose', 'What do you want to keep track of?', 'Tracks', '*Money|Dates|People|Things', MUST],
      ['totals', 'What should it work out?', 'Works out', '*Totals|Averages|A chart', SEVERAL],
    ],
    makes: 'one',
  },
  webpage: {
    questions: [
      ['audience', 'Who will visit it?', 'Visitors', '*Guests|Customers|Members', MUST],
      ['parts', 'Which pages do you want?', 'Pages', '*Start|*Programme|How to get there|Gallery', SEVERAL],
      ['collect-responses', 'Should people be able to sign up?', 'Sign-up', 'Yes|*No'],
    ],
    features: [
      ['Dark colours at night', 'follows the visitor’s device'],
      ['Large type', 'easy to read from afar'],
    ],
    widgets: [
      { id: 'form', label: 'A form', descriptor: 'Visitors write to you, and their answers are kept.' },
    ],
  },
  images: {
    questions: [
      ['style', 'How should it look?', 'Looks like', '*A drawing|A photo|Watercolour', MUST],
      ['shape', 'Which shape should it have?', 'Shape', '*Wide|Square|Tall'],
    ],
    makes: 'one',
  },
  'folder-edit': {
    questions: [['scope', 'Which pages may Vyr change?', 'Changes', '*All of them|Only the start page', MUST]],
    makes: 'one',
  },
};

/**
 * Picks the sample by the kind asked for and turns it into events in a fixed order: header,
 * questions, features, done. An unknown kind gives an empty list, which the routes answer with no
 * questions instead of a stream.
 */
export function questionsFor(asked: Asked): IntakeEvent[] {
  const { prompt, visualFormat, contentIntent, agentContext, materialIds } = asked;
  const withMaterial = Array.isArray(materialIds) && materialIds.length > 0;
  if (contentIntent === 'video') return aboutVideo(String(prompt ?? '').trim(), withMaterial);
  // The intent "images" goes first, then the kind of the agentContext, then the visualFormat. A
  // request with none of them counts as a document.
  const kind =
    contentIntent === 'images' ? contentIntent : (agentContext?.kind ?? String(visualFormat ?? 'document'));
  // The kind comes from the request, so a plain lookup with "constructor" would find what each
  // object inherits. Object.hasOwn lets just the keys written above through.
  const sample = Object.hasOwn(SAMPLES, kind) ? SAMPLES[kind] : undefined;
  if (!sample) return [];
  const { features = [], widgets, makes } = sample;
  const projectName = agentContext ? undefined : nameOf(String(prompt ?? ''));
  // With an agentContext there is no name and no question about the topic. An empty prompt gives
  // an empty name, not undefined, so the question is still asked: its one option "*" has an empty
  // label and is filtered out below, which leaves the question without options.
  const about: Sample['questions'] =
    projectName === undefined ? [] : [['topic', 'What is it about?', 'About', `*${projectName}`, MUST]];
  // The topic goes first. Spreading "more" last adds required or multiSelect to those questions
  // that bring it.
  const questions = [...about, ...sample.questions].map(
    ([id, label, short, options, more]): IntakeQuestion => ({
      id,
      label,
      short,
      options: options
        .split('|')
        .map(optionOf)
        .filter((option) => option.label),
      ...more,
    }),
  );
  return [
    { type: 'header', projectName },
    ...questions.map((question): IntakeEvent => ({ type: 'question', question })),
    ...features.map(([label, descriptor]): IntakeEvent => {
      return { type: 'feature', feature: { id: idOf(label), label, descriptor } };
    }),
    { type: 'done', projectName, widgets, makes, mostPages: 6 },
  ];
}

/** Who has come through a door has not said yet what it is about. */
function aboutVideo(prompt: string, withMaterial: boolean): IntakeEvent[] {
  // An empty prompt gives an empty name here, and then the topic is asked before the other video
  // questions. With a prompt that question is left out.
  const projectName = nameOf(prompt);
  const topic: IntakeQuestion = { id: 'topic', label: 'What is the video about?', required: true, options: [] };
  return [
    { type: 'header', projectName },
    ...(prompt ? [] : [{ type: 'question' as const, question: topic }]),
    ...videoQuestionsFor({ withMaterial }).map((question): IntakeEvent => ({ type: 'question', question })),
    { type: 'done', projectName, outputKind: 'video', makes: 'one' },
  ];
}

/**
 * "*Plain" becomes the label "Plain" with the id "plain" and is recommended; "Warm" stays as it is
 * and isn't.
 */
function optionOf(text: string): IntakeOption {
  const label = text.replace(/^\*/, '');
  return { id: idOf(label), label, recommended: label !== text };
}

/**
 * Each run of other characters becomes one hyphen: "Dark colours at night" gives
 * "dark-colours-at-night". Letters of all alphabets stay, so labels in other scripts keep ids that
 * differ.
 */
function idOf(label: string): string {
  return label.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, '-');
}

/**
 * Makes a short title of a wish. "Please write me a page about bees, with pictures" loses its
 * beginning up to "a", is cut at the comma and ends as "Page about bees".
 */
function nameOf(prompt: string): string {
  const wish = prompt.replace(/^(?:please )?(?:write|make|create|build) (?:me |us )?(?:an? |the )?/i, '');
  // split gives at least one piece even for an empty text, so the first is there. At most six
  // words of it are kept.
  const name = wish
    .split(/[.,;:!?\n]/, 1)[0]!
    .split(' ')
    .slice(0, 6)
    .join(' ')
    .trim();
  // With the u flag the dot takes a whole character, also one that is made of two code units.
  return name.replace(/^./u, (first) => first.toUpperCase());
}
