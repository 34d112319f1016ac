/*
 * Checks that JSON survives reading and writing: long ids keep their digits, renamed fields find
 * their way back to their keys, and failures name a place without the value.
 */
import { expect, it } from 'vitest';
import { parseJson, toJsonText } from './json';
import {
  from,
  id,
  integer,
  list,
  orElse,
  record,
  text,
  textOrDigits,
  truncated,
} from './json-readers';

it('changes no digit of a long id, there and back', () => {
  // 9007199254740993 is 2^53 + 1, which a plain number would round to …992. Digits within quotes
  // stay a text.
  const body =
    '{"id":7438160925317648052,"ids":[1,-9007199254740993],"x":1.5,"t":"1234567890123456"}';
  const value = parseJson(body) as { id: unknown };
  expect(value).toEqual({
    id: 7438160925317648052n,
    ids: [1, -9007199254740993n],
    x: 1.5,
    t: '1234567890123456',
  });
  expect(toJsonText(value)).toBe(body);
  expect(textOrDigits(value.id)).toBe('7438160925317648052');
  expect(id(value.id)).toBe(7438160925317648052n);
  expect(() => integer(value.id)).toThrow('whole number expected, got number');
  // Long numbers must also be found at the very start of the text, and behind a line break or a
  // blank.
  expect(
    ['7438160925317648052', '\n -9007199254740993', '[ 9007199254740993]'].map(parseJson),
  ).toEqual([7438160925317648052n, -9007199254740993n, [9007199254740993n]]);
});

it('reads numbers as whole ones only where that is said', () => {
  expect(truncated(245.9)).toBe(245);
  expect(integer(null)).toBeNull();
  expect(() => integer(2.5)).toThrow();
  expect(() => integer('2')).toThrow();
  expect(textOrDigits(42)).toBe('42');
});

const child = record({ openId: from('open_id', text), end: from(['endtime', 'endTime'], text) });
const parent = record({ name: orElse(text, ''), children: list(child) });

it('reads renamed fields and writes them back under their keys, in order, absent ones as null', () => {
  // In the second child both keys are present: 'endtime' is named first in the description, so 'c'
  // wins over 'd'.
  const read = parent({
    children: [
      { endTime: 'b', open_id: 'a' },
      { endtime: 'c', endTime: 'd' },
    ],
  });
  expect(read).toEqual({
    name: '',
    children: [
      { openId: 'a', end: 'b' },
      { openId: null, end: 'c' },
    ],
  });
  // The fallback '' serves reading only, so an absent name is written as null. `end` has several
  // source keys and is written under its own name.
  expect(JSON.stringify(parent.write({ children: [{ openId: 'a' }] }))).toBe(
    '{"name":null,"children":[{"open_id":"a","end":null}]}',
  );
});

it('says where something cannot be read, but not what stood there', () => {
  // The empty first child is readable, as all its fields may be absent. The place uses the key of
  // the JSON, `open_id`, not the field `openId`.
  expect(() => parent({ children: [{}, { open_id: 7 }] })).toThrow(
    /^children\[1\]\.open_id: text expected, got number$/,
  );
});
