// What rules are about: the topics that people name, and the kinds of paper that each of them stands for.

/** As people name them. "bank-tax" is never stored: it stands for its two parts. */
export const TOPICS = [
  'invoices',
  'contracts',
  'receipts',
  'tax-forms',
  'bank-tax',
  'bank-statements',
  'w9-ein',
  'salary-hr',
  'personal',
  'health',
  'id-docs',
  'family-photos',
  'minors',
] as const;

export type Topic = (typeof TOPICS)[number];

const KNOWN: ReadonlySet<unknown> = new Set(TOPICS);

export function isTopic(topic: unknown): topic is Topic {
  return KNOWN.has(topic);
}

/** Files of these always wait for their owner: no rule that sends may name them. */
export const SENSITIVE_TOPICS: ReadonlySet<string> = new Set<Topic>([
  'bank-tax',
  'bank-statements',
  'salary-hr',
  'personal',
  'health',
  'id-docs',
  'family-photos',
  'minors',
]);

const WHOLES: readonly { whole: string; parts: readonly string[] }[] = [
  { whole: 'bank-tax', parts: ['bank-statements', 'tax-forms'] },
];

/** As rules are stored. Each once, in the order given. */
export function expandTopics(topics: readonly string[]): string[] {
  const partsOf = (topic: string) => WHOLES.find(({ whole }) => whole === topic)?.parts ?? [topic];
  return [...new Set(topics.flatMap(partsOf))];
}

/** As rules are shown: what was expanded is one topic again. */
export function collapseTopics(topics: readonly string[]): string[] {
  return WHOLES.reduce<string[]>(
    (shown, { whole, parts }) =>
      parts.every((part) => shown.includes(part))
        ? [...new Set(shown.map((topic) => (parts.includes(topic) ? whole : topic)))]
        : shown,
    [...new Set(topics)],
  );
}

/**
 * The kinds of paper that a rule may send under a topic, by `reliableFamily`. A topic that isn't here sends nothing.
 */
export const SENT_FAMILIES: Partial<Record<string, readonly string[]>> = {
  invoices: ['invoice'],
  contracts: ['contract'],
  receipts: ['receipt'],
  'tax-forms': ['w9', 'w4', '1099', 'k1', 'vat-return'],
  'w9-ein': ['w9', 'ein-letter'],
};

/** The topics that stand for just one kind of paper. */
export const TOPIC_KIND: ReadonlyMap<string, string> = new Map(
  Object.entries(SENT_FAMILIES).flatMap(([topic, families = []]) =>
    families.length === 1 ? [[topic, families[0]!] as const] : [],
  ),
);
