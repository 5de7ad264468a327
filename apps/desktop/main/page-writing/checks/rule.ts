// One thing that a written page must not do, and what is told about it.

export interface ValidationInput {
  /** Only names the page in the report. */
  path: string;
  content: string;
  /** Without its dot. */
  ext: string;
}

export interface ValidationFinding {
  rule: string;
  domain: ValidationDomain;
  /** What is wrong, and what it costs. */
  message: string;
  hint: string;
  /** How many places one finding stands for. */
  count?: number;
}

/** Scripts, markup, where data may go, or the program's own markers. */
export type ValidationDomain = 'js' | 'html' | 'csp' | 'lumivex';

export interface ValidationRule {
  name: string;
  category: string;
  domain: ValidationDomain;
  /** What holds when a page passes, and what is forbidden. */
  description: string;
  forbid: string;
  appliesTo: (ext: string) => boolean;
  run: (input: ValidationInput) => ValidationFinding[];
}

export interface ValidationReport {
  path: string;
  findings: ValidationFinding[];
  categoriesRun: string[];
  ok: boolean;
}

type Told = Pick<ValidationFinding, 'message' | 'hint' | 'count'>;

/** A rule for pages; `find` answers only what it has to say. */
export function pageRule(
  name: string,
  domain: ValidationDomain,
  { description, forbid, category = 'page' }: { description: string; forbid: string; category?: string },
  find: (content: string) => Told[],
): ValidationRule {
  return {
    name,
    domain,
    description,
    forbid,
    category,
    appliesTo: (ext) => ext === 'html' || ext === 'htm',
    run: ({ content }) => find(content).map((told) => ({ rule: name, domain, ...told })),
  };
}
