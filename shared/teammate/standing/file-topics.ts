// What a file may be about, by any hint: its name, the kind of paper that it reads as, what was found in it. A hint is enough to
// ask the owner; it is never enough to send.
import { familyById } from '../../asks/families/all-families.ts';
import { matchFamilies } from '../../asks/families/match-families.ts';
import type { SensitiveLabel } from '../../asks/records/doc-record.ts';
import { termRe } from '../../asks/sensitive/term-patterns.ts';
import { fold } from '../../text/fold.ts';
import { OWN_WORDS } from '../understood/private-words.ts';
import type { Topic } from './topics.ts';

export interface HintedFile {
  name: string;
  /** "image", "pdf" and others. */
  kind?: string | undefined;
  /** The kinds of paper that it reads as. */
  papers?: readonly string[] | undefined;
  sensitive?: readonly SensitiveLabel[] | undefined;
}

const BY_FAMILY: { [Family in string]?: readonly Topic[] } = {
  contract: ['contracts'],
  lease: ['contracts'],
  nda: ['contracts'],
  'employment-contract': ['contracts', 'salary-hr'],
  'offer-letter': ['contracts', 'salary-hr'],
  mortgage: ['contracts'],
  loan: ['contracts'],
  receipt: ['receipts'],
  'expense-report': ['receipts'],
  invoice: ['invoices'],
  'electric-bill': ['invoices'],
  'water-bill': ['invoices'],
  'gas-bill': ['invoices'],
  'internet-bill': ['invoices'],
  'phone-bill': ['invoices'],
  'utility-bill': ['invoices'],
  'medical-bill': ['invoices'],
  'tuition-bill': ['invoices', 'minors'],
  'bank-statement': ['bank-statements'],
  'card-statement': ['bank-statements'],
  'investment-statement': ['bank-statements'],
  'savings-book': ['bank-statements'],
  'credit-report': ['bank-statements'],
  w9: ['w9-ein'],
  'ein-letter': ['w9-ein'],
  payslip: ['salary-hr'],
  timesheet: ['salary-hr'],
  'performance-review': ['salary-hr'],
  resignation: ['salary-hr'],
  'leave-request': ['salary-hr'],
  'social-insurance': ['salary-hr', 'id-docs'],
  'report-card': ['minors'],
  will: ['personal'],
};

const BY_GROUP: { [Group in string]?: readonly Topic[] } = {
  tax: ['tax-forms'],
  health: ['health'],
  identity: ['id-docs'],
};

const BY_LABEL: { [Label in SensitiveLabel]?: readonly Topic[] } = {
  medical: ['health'],
  insurance: ['health'],
  salary: ['salary-hr'],
  'tax-id': ['tax-forms'],
  ssn: ['id-docs'],
  'id-number': ['id-docs'],
  'student-record': ['minors'],
  secret: ['personal'],
};

/** Whether its owner has called the file, or a folder on the way to it, private: nothing in a diary may look so. */
export function saysPrivate(path: string): boolean {
  return OWN_WORDS.test(fold(path.normalize('NFC')).replace(/[^\p{L}\p{M}\p{N}]+/gu, ' '));
}

/** What lists of salaries are called in the app's languages. */
const SALARIES = termRe(
  'gehalt|gehälter|gehaltsliste|lohn|löhne|lohnliste|salaire|salaires|sueldo|sueldos|salario|salarios|salários|stipendio|stipendi|salaris|salarissen|lonen|løn|lønninger|lønn|lønnsliste|löner|lönelista|laun|palkka|palkat|palgad|algas|atlyginimas|atlyginimai',
  'wynagrodzenie|wynagrodzenia|pensje|lista płac|mzda|mzdy|platy|fizetés|fizetések|bérek|bérlista|salarii|зарплата|зарплаты|заплата|заплати|μισθός|μισθοί|μισθοδοσία|maaşlar|gaji|mishahara',
  'راتب|رواتب|تنخواہ|משכורת|משכורות|वेतन|पगार|বেতন|சம்பள|జీతం|జీతా|工资|薪|給与|給料|급여|월급|연봉',
);
/** Names of such lists that are something else without their accents: a place, London's airports, a river. */
const SALARIES_AS_WRITTEN = /(?<![\p{L}\p{M}\p{N}])(?:plače|plaće|lön|maaş)(?![\p{L}\p{M}\p{N}])/iu;
/** What speaks of health in the languages that aren't listed below. */
const HEALTH = termRe(
  'gezondheid|medisch|medische|sundhed|lægejournal|helse|legejournal|hälsa|sjukjournal|heilsa|terveys|tervis|veselība|sveikata|zdrowie|zdraví|zdravie|zdravje|zdravlje|egészség|leletek|sănătate|salut|здоровье|здраве|υγεία|sağlık|kesehatan|kesihatan|afya',
  'صحة|طبي|صحت|בריאות|רפואי|स्वास्थ्य|স্বাস্থ্য|মেডিকেল|மருத்துவ|சுகாதார|ఆరోగ్య|వైద్య|医疗|醫療|医療|健康|건강|의료',
);

/** Beyond the names of papers. */
const BY_WORDS: readonly [RegExp, Topic][] = [
  [SALARIES, 'salary-hr'],
  [HEALTH, 'health'],
  [OWN_WORDS, 'personal'],
  // A passport in many of them, where it comes first. "Pass rates" and "Pas de deux" are something else.
  [
    /^(?:pass|pas|passi|pase|pasas)(?![\p{L}\p{N}]|\s(?:rates?|marks?|list|criteria|fail|or|on|the|through|de)(?!\p{L}))/u,
    'id-docs',
  ],
  [/\b(?:salar(?:y|ies)|wages?|payroll|luong)\b/, 'salary-hr'],
  [/\b(?:medical|health|doctor|clinic|hospital|benh|kham)\b/, 'health'],
  [
    /\b(?:arzt|arztin|arztlich\w*|medizinisch\w*|krankenhaus|klinik|gesundheit|medecin|medicale?|hopital|clinique|sante)\b/,
    'health',
  ],
  [/\b(?:medic[oa]s?|clinica|salud|saude|ospedale|salute)\b/, 'health'],
  [/\b(?:personal|private|diary|ca nhan|rieng tu)\b/, 'personal'],
  [
    /\b(?:privat[aeios]?|privates|personlich\w*|tagebuch|privee?s?|privad[oa]s?|pessoal|pessoais)\b/,
    'personal',
  ],
  [/\b(?:kids?|child(?:ren)?|baby|school)\b/, 'minors'],
  [/\b(?:cua|cho|anh|sinh|phi|truong|lop|kham) (?:con|be)\b|\b(?:con|be) (?:trai|gai)\b/, 'minors'],
  [/\btax(?:es)?\b|\bthue\b/, 'tax-forms'],
  [/\bbank\b|\bngan hang\b|\bsao ke\b/, 'bank-statements'],
];

/** With its accent, it is hardly anything else: "Bé Na". */
const VIETNAMESE_BABY = /(?<!\p{L})bé(?!\p{L})/iu;
/** "Con" is a child in Vietnamese alone: contracts are "con" somebody in half of Europe. */
const VIETNAMESE_CHILD = /(?<!\p{L})con(?!\p{L})/iu;
const VIETNAMESE = /[ăđơưạảầấẩẫậắằẳẵặẹẻẽềếểễệỉĩịọỏốồổỗộớờởỡợụủứừửữựỳỵỷỹ]/iu;

/** All of these are personal, too. */
const PERSONAL: readonly Topic[] = ['health', 'id-docs', 'family-photos', 'minors', 'salary-hr'];

export function topicsHinted({ name, kind, papers = [], sensitive = [] }: HintedFile): Set<string> {
  const found = new Set<string>();
  const add = (topics: readonly Topic[] = []) => {
    for (const topic of topics) found.add(topic);
  };
  // A sign between two words is no part of them, and some disks write an "ä" as two.
  const words = name.normalize('NFC').replace(/[_\-–—.]+/g, ' ');
  for (const family of [...papers, ...matchFamilies(words).map((hit) => hit.family)]) {
    add(BY_FAMILY[family]);
    add(BY_GROUP[familyById(family)?.group ?? '']);
  }
  for (const label of sensitive) add(BY_LABEL[label]);
  if (SALARIES_AS_WRITTEN.test(words)) found.add('salary-hr');
  const isOfChild = VIETNAMESE_BABY.test(words) || (VIETNAMESE_CHILD.test(words) && VIETNAMESE.test(words));
  if (isOfChild) found.add('minors');
  const folded = fold(words);
  for (const [pattern, topic] of BY_WORDS) if (pattern.test(folded)) found.add(topic);
  // Nothing here knows who is in a picture.
  if (kind === 'image' || kind === 'video') add(['family-photos', 'minors']);
  if (PERSONAL.some((topic) => found.has(topic))) found.add('personal');
  return found;
}
