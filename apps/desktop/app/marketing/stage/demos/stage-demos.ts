// The demos that play beside the sign-up form and on the home page.
import type { StageDemo } from '../steps.ts';
import { CONTRACT } from './contract.ts';
import { FUN } from './fun.ts';
import { Q3 } from './q3.ts';
import { SAFETY } from './safety.ts';

export const STAGE_DEMOS = { q3: Q3, safety: SAFETY, contract: CONTRACT, fun: FUN } satisfies Record<
  string,
  StageDemo
>;

export type StageDemoId = keyof typeof STAGE_DEMOS;
