/*
 * Runs parseFieldAsk over short English and Vietnamese asks and compares the ids of the fields it
 * finds. Many rows come in near pairs, where a small change of wording turns an ask for a value
 * into an ask for a file.
 */
import { expect, test } from 'vitest';
import { parseFieldAsk } from './parse-field-ask.ts';

// The values that an ask wants; none when it wants a file.
test.each([
  ["what's our EIN", 'us.ein'],
  ['EIN letter from the IRS', ''],
  ["Ann's passport number please", 'passport.number'],
  ['looking for the account number of Acme', 'bank.account'],
  ['the swift code and account number for Vietcombank', 'bank.swift bank.account'],
  ['an invoice with the account number', ''],
  ['invoice number 20441', ''],
  ['invoice no. 2024-118', ''],
  ["what's the invoice number on the last Acme invoice", 'invoice.number'],
  ['phone bill', ''],
  ['proof of address', ''],
  ["mom's phone number", 'phone'],
  ['photos from my birthday', ''],
  ["when is dad's birthday", 'birth.date'],
  ['social media photos', ''],
  ['how much was the electric bill', 'total'],
  ['when is the rent due', 'due.date'],
  ['when did we fly', ''],
  ['số tài khoản của Hoa', 'bank.account'],
  ['giấy xác nhận số tài khoản', ''],
  ['chụp bằng điện thoại', ''],
  ['mã số thuế trong hóa đơn', 'vn.mst'],
  ['gui em ma so thue cong ty An Phat', 'vn.mst'],
])('%s', (text, fields) => {
  // The ids are joined in the order found, so a row with two fields also fixes their order. An
  // empty string means that no field was found.
  expect(
    parseFieldAsk(text)
      .map(({ field }) => field)
      .join(' '),
  ).toBe(fields);
});
