// The sample workflow: it opens bookings for the stalls of a fair, and asks in every way that a workflow can.
import {
  type AwaitPayload,
  COMPONENT_KIND,
  type FormAnswer,
  type WorkflowDefinition,
} from '#shared/service/workflows.ts';

/** By the step's id. */
export type Answers = Readonly<Record<string, unknown>>;

/**
 * The position of a step here is the order in which `stepAfter` walks through them. Each id is
 * also a key in the answers and, for a step that asks something, a case in `askFor`; a step added
 * here without such a case counts as one that the service does by itself.
 */
export const STALL_BOOKINGS = {
  title: 'Bookings for the stalls of the spring fair',
  definition: {
    steps: [
      { id: 'read', kind: 'task', title: 'Looking through the plan of the fair' },
      {
        id: 'name',
        kind: 'prompt',
        title: 'What should the booking page be called?',
        config: { placeholder: 'A name that people recognise' },
      },
      { id: 'days', kind: 'confirm', title: 'Can a stall be booked for a single day?' },
      { id: 'terms', kind: 'form', title: 'What does a stall cost, and who answers questions?' },
      { id: 'look', kind: COMPONENT_KIND, title: 'Which look should the page have?' },
      { id: 'check', kind: 'verify-prompt', title: 'Is this all right?' },
      { id: 'open', kind: 'task', title: 'Opening the bookings' },
    ],
  } satisfies WorkflowDefinition,
} as const;

/** Null for a step that the service does by itself. */
export function askFor(stepId: string, answers: Answers): AwaitPayload | null {
  // Undefined on the first pass. After "fix" the form is asked again with what was answered
  // before, so a price of '30' comes back in place of '25'. `??` rather than `||` lets an unticked
  // `remind` stay false.
  const terms = answers.terms as FormAnswer | undefined;
  switch (stepId) {
    case 'name':
      return { kind: 'prompt', defaultValue: 'Stalls at the spring fair', isReplay: true };
    case 'days':
      return { kind: 'confirm', yesLabel: 'Yes, either day', noLabel: 'Only both days', allowSkip: true };
    case 'terms':
      return {
        kind: 'form',
        fields: [
          {
            name: 'price',
            label: 'Price of a stall in euros',
            type: 'number',
            required: true,
            defaultValue: terms?.price ?? '25',
          },
          {
            name: 'power',
            label: 'Power at the stall',
            type: 'select',
            options: [
              { value: 'none', label: 'None' },
              { value: 'some', label: 'At some stalls' },
              { value: 'all', label: 'At every stall' },
            ],
            defaultValue: terms?.power ?? 'some',
          },
          {
            name: 'email',
            label: 'Address for questions',
            type: 'email',
            defaultValue: terms?.email ?? '',
          },
          {
            name: 'remind',
            label: 'Remind people a week before',
            type: 'checkbox',
            defaultValue: terms?.remind ?? true,
          },
        ],
      };
    case 'look':
      return { kind: COMPONENT_KIND, overlay: 'templates', label: 'Look at the templates' };
    case 'check':
      return { kind: 'verify-prompt', report: reportOn(answers) };
    // 'read' and 'open' end up here, and so does an unknown id.
    default:
      return null;
  }
}

/** Null when it was the last one. */
export function stepAfter(stepId: string, answer: unknown): string | null {
  // The only way back. From 'terms' the run goes through 'look' and 'check' once more, while
  // 'name' and 'days' keep their answers.
  if (stepId === 'check' && answer === 'fix') return 'terms';
  const { steps } = STALL_BOOKINGS.definition;
  // For 'open', at index 6, the next index is past the end, which gives null. An id that is not in
  // the list has index -1, so it leads to the first step.
  return steps[steps.findIndex(({ id }) => id === stepId) + 1]?.id ?? null;
}

/**
 * Answers are unknown values, so the name is made a string before it is trimmed: ' Stalls '
 * becomes “Stalls” is open for bookings.
 */
export function outcomeOf({ name }: Answers): string {
  return `“${String(name).trim()}” is open for bookings.`;
}

/**
 * An empty address counts as none. Terms of `{ price: '30' }` give two passes, a warning about
 * questions, and the summary that asks for a second look.
 */
function reportOn({ terms }: Answers): AwaitPayload['report'] {
  const { price, email } = (terms ?? {}) as FormAnswer;
  const hasEmail = Boolean(email);
  return {
    summary: hasEmail ? 'Everything is ready.' : 'One thing is worth a second look.',
    checks: [
      { severity: 'pass', taskName: 'Dates', message: '40 stalls on two days' },
      { severity: 'pass', taskName: 'Price', message: `${price} euros` },
      {
        severity: hasEmail ? 'pass' : 'warn',
        taskName: 'Questions',
        message: hasEmail ? `go to ${email}` : 'nobody has an address to write to',
      },
    ],
  };
}
