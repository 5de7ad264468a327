// What is wrong with the sample pages, and what a model writes to mend it.
import type { Finding } from '#shared/service/admin/page-verify.ts';

/**
 * Holds the invented findings for the sample pages as plain data. A fault pairs a finding with the
 * text to look for in the page and the text to put there, so a repair can be shown without a
 * model. The other two exports hold findings without a repair: those that stand beside a fault,
 * and one that wasn't confirmed.
 */
export interface SampleFault {
  /**
   * Its evidence may be an object, JSON in a string or plain words, as the samples below show, so
   * whoever displays it must cope with each.
   */
  finding: Finding;
  /** What the repair changes, in words and in the page. */
  summary: string;
  /**
   * Has to match the page's markup to the letter, so a change to the sample page needs the same
   * change here.
   */
  search: string;
  /**
   * Stands in for the whole of search, so it repeats what is to stay. In each sample that includes
   * the element's id, which the finding's eleId names too.
   */
  replace: string;
}

/**
 * The literal types matter: without as const, 'page' would widen to string and no longer fit a
 * union of names once it is spread into a finding.
 */
const CONFIRMED = { attribution: 'page', confirmed: true } as const;
const IN_CHROMIUM = { engine: 'chromium' } as const;

/**
 * Each entry's message, evidence and replacement tell one story and change together. The table,
 * for one, needs 518 pixels on a phone of 360, so 158 are cut off, and the replacement drops the
 * fixed width and lets it scroll.
 */
export const SAMPLE_FAULTS: readonly SampleFault[] = [
  {
    finding: {
      ...CONFIRMED,
      ...IN_CHROMIUM,
      class: 'script-error',
      severity: 'high',
      eleId: 'next-2f81',
      checkId: 'buttons-work',
      checkVersion: 4,
      message: 'Pressing “Next” does nothing: nextStep is not defined.',
      evidence: { error: 'ReferenceError: nextStep is not defined', line: 212, pressed: 3, scrollTop: 640 },
    },
    summary: 'Names the function that is there',
    search: '<button data-lumivex-ele-id="next-2f81" onclick="nextStep()">Next</button>',
    replace: '<button data-lumivex-ele-id="next-2f81" onclick="showNext()">Next</button>',
  },
  {
    finding: {
      ...CONFIRMED,
      ...IN_CHROMIUM,
      class: 'lost-input',
      severity: 'high',
      eleId: 'mail-77c0',
      checkId: 'inputs-are-kept',
      checkVersion: 2,
      message: 'What people write into “Email” is sent nowhere.',
      evidence: '{"field":"Email","sent":["name","places"]}',
    },
    summary: 'Gives the field its name',
    search: '<input type="email" data-lumivex-ele-id="mail-77c0" placeholder="Email">',
    replace: '<input type="email" name="email" data-lumivex-ele-id="mail-77c0" placeholder="Email">',
  },
  {
    finding: {
      ...CONFIRMED,
      ...IN_CHROMIUM,
      class: 'cut-off',
      severity: 'medium',
      eleId: 'price-09ab',
      checkId: 'fits-a-phone',
      checkVersion: 7,
      message: 'On a phone the prices are cut off at the right.',
      evidence: { width: 360, needed: 518, hidden: ['12.50', '9.80', '14.00'] },
    },
    summary: 'Lets the table scroll',
    search: '<table data-lumivex-ele-id="price-09ab" style="width: 518px">',
    replace: '<table data-lumivex-ele-id="price-09ab" style="display: block; overflow-x: auto">',
  },
];

/** What stands beside it, and nothing is repaired for. */
export const SIDE_FINDINGS: readonly Finding[] = [
  {
    ...CONFIRMED,
    actionable: false,
    class: 'contrast',
    severity: 'low',
    eleId: 'foot-1d20',
    checkId: 'readable',
    checkVersion: 3,
    message: 'The words at the foot are pale: 3.9 to 1.',
  },
  {
    attribution: 'network',
    confirmed: true,
    class: 'missing-picture',
    severity: 'medium',
    checkId: 'media-loads',
    message: 'A picture on another server didn’t come.',
    evidence: 'GET https://pictures.example/coast.jpg: 504 after 30 s',
  },
];

/**
 * Not confirmed, so a job with this finding alone isn't counted under withFindings in the summary.
 */
export const FLAKY_FINDING: Finding = {
  ...IN_CHROMIUM,
  attribution: 'page',
  confirmed: false,
  class: 'layout-shift',
  severity: 'low',
  eleId: 'head-5e11',
  checkId: 'stands-still',
  checkVersion: 1,
  message: 'The head moved once in three tries.',
};
