/*
 * Solves one balance for its different unknowns: present * growth + payment * early * (growth - 1)
 * / rate + future = 0, with growth = (1 + rate) ** periods. A rate of 0 is handled apart, because
 * the general formulas would divide 0 by 0 there. NPV stands aside and discounts a list of
 * amounts.
 */
import { CalcError } from '../formula/values.ts';
import { ANY, type FunctionFamily, fn, numbersAmong, real } from './grid-function.ts';

/** Loans and savings. What is paid counts as negative, what is received as positive. */
export const MONEY: FunctionFamily = {
  PMT: fn(3, 5, 'The payment of each period', (call) => {
    const [rate, periods, present] = [call.number(0), call.number(1), call.number(2)];
    const future = call.number(3, 0);
    if (periods === 0) throw CalcError.of('#DIV/0!');
    // Without interest the debt is split evenly: 1000 over 10 periods gives -100.
    if (rate === 0) return -(present + future) / periods;
    const growth = (1 + rate) ** periods;
    // At a rate of 0.1, 1000 over one period has growth 1.1 and gives -0.1 * 1100 / 0.1 = -1100.
    return real((-rate * (present * growth + future)) / ((growth - 1) * early(rate, call.truth(4, false))));
  }),
  PV: fn(3, 5, 'What later payments are worth today', (call) => {
    const [rate, periods, payment] = [call.number(0), call.number(1), call.number(2)];
    const future = call.number(3, 0);
    if (rate === 0) return -future - payment * periods;
    const growth = (1 + rate) ** periods;
    return real(-(future + (payment * early(rate, call.truth(4, false)) * (growth - 1)) / rate) / growth);
  }),
  FV: fn(3, 5, 'What payments will be worth in the end', (call) => {
    const [rate, periods, payment] = [call.number(0), call.number(1), call.number(2)];
    const present = call.number(3, 0);
    if (rate === 0) return -present - payment * periods;
    const growth = (1 + rate) ** periods;
    return real(-(present * growth + (payment * early(rate, call.truth(4, false)) * (growth - 1)) / rate));
  }),
  NPER: fn(3, 5, 'How many periods it takes', (call) => {
    const [rate, payment, present] = [call.number(0), call.number(1), call.number(2)];
    const future = call.number(3, 0);
    if (rate === 0) {
      if (payment === 0) throw CalcError.of('#DIV/0!');
      return -(present + future) / payment;
    }
    const paid = payment * early(rate, call.truth(4, false));
    // The balance solved for growth, then for its exponent. Payments of -50 on 1000 at 0.1 don't
    // cover the interest: the quotient is -50 / 50 = -1, its logarithm is NaN, and real makes that
    // #VALUE!.
    return real(Math.log((paid - future * rate) / (paid + present * rate)) / Math.log(1 + rate));
  }),
  NPV: fn(2, ANY, 'What a row of payments is worth today', (call) => {
    const rate = call.number(0);
    if (rate === -1) throw CalcError.of('#DIV/0!');
    // The first amount is already one period away: 110 and 121 at 0.1 give 100 + 100. Empty cells
    // are passed over and take up no period.
    return numbersAmong(call.values(1)).reduce((sum, number, at) => sum + number / (1 + rate) ** (at + 1), 0);
  }),
};

/** Payments at the beginning of a period earn one period more. */
function early(rate: number, isEarly: boolean): number {
  return isEarly ? 1 + rate : 1;
}
