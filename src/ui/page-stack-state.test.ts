import { beforeEach, expect, test } from 'vitest';
import { AppRouter } from '../app/navigator';
import type { AnyPage } from '../app/page';
import { route } from '../app/route';
import { Scope } from '../base/scope';
import { PageStackState } from './page-stack-state';

const page: AnyPage = { createState: () => null, view: () => null };
const [A, B, C] = [route('A'), route('B'), route('C')];
let router: AppRouter;
let stack: PageStackState;

beforeEach(() => {
  router = new AppRouter();
  router.findPage = () => page;
  stack = new PageStackState(router, new Scope());
});

const drawn = () => stack.drawn.map(({ entry, phase }) => `${entry.route.name} ${phase}`);
const settleAll = () => stack.drawn.forEach(({ entry }) => stack.settled(entry));

test('a page covers those below only once it rests, and uncovers them before it leaves', () => {
  void router.push(A());
  void router.push(B());
  expect(drawn()).toEqual(['A resting', 'B entering']);
  expect([stack.isCovered(0), stack.isMoving]).toEqual([false, true]);
  settleAll();
  expect(stack.isMoving).toBe(false);
  expect(stack.isCovered(0)).toBe(true);
  router.pop();
  expect(drawn()).toEqual(['A resting', 'B leaving']);
  expect(stack.isMoving).toBe(true);
  expect(stack.isCovered(0)).toBe(false);
  settleAll();
  expect(drawn()).toEqual(['A resting']);
});

test('a replaced page stays below the new one until that has arrived', () => {
  void router.push(A());
  void router.popAndPush(B());
  expect(drawn()).toEqual(['A leaving', 'B entering']);
  stack.settled(router.top!);
  expect(drawn()).toEqual(['B resting']);
});

test('a sheet covers nothing', () => {
  void router.push(A());
  void router.pushSheet(page, null);
  settleAll();
  expect(stack.isCovered(0)).toBe(false);
  void router.push(C());
  settleAll();
  expect(stack.isCovered(0)).toBe(true);
});
