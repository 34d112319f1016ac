/*
 * Checks which pages the stack state reports as drawn, in which phase and whether covered, while a
 * router opens and closes them. No component takes part: the tests call settled themselves where a
 * page's movement would end. Router and stack are made anew for each test, and after each
 * navigation a test lets some tasks pass before it looks.
 */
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

// The stack starts with nothing drawn, so the first page pushed rests at once; later ones enter.
beforeEach(() => {
  router = new AppRouter();
  router.findPage = () => page;
  stack = new PageStackState(router, new Scope());
});

const drawn = () => stack.drawn.map(({ entry, phase }) => `${entry.route.name} ${phase}`);
/** A new page is drawn in a task of its own. */
const frame = async () => {
  await nextTask();
  await nextTask();
};
const nextTask = () => new Promise((resolve) => setImmediate(resolve));
/**
 * Settling replaces the drawn array, so this loop still runs over the one it began with.
 */
const settleAll = () => stack.drawn.forEach(({ entry }) => stack.settled(entry));

test('a page covers those below only once it rests, and uncovers them before it leaves', async () => {
  void router.push(A());
  await frame();
  void router.push(B());
  await frame();
  expect(drawn()).toEqual(['A resting', 'B entering']);
  // B lies above A but is still entering, and only a resting page covers.
  expect([stack.isCovered(0), stack.isMoving]).toEqual([false, true]);
  settleAll();
  expect(stack.isMoving).toBe(false);
  expect(stack.isCovered(0)).toBe(true);
  router.pop();
  await frame();
  expect(drawn()).toEqual(['A resting', 'B leaving']);
  expect(stack.isMoving).toBe(true);
  expect(stack.isCovered(0)).toBe(false);
  settleAll();
  expect(drawn()).toEqual(['A resting']);
});

test('a replaced page stays below the new one until that has arrived', async () => {
  void router.push(A());
  await frame();
  void router.popAndPush(B());
  await frame();
  expect(drawn()).toEqual(['A leaving', 'B entering']);
  // Settling B also drops A, which is leaving and has the lower id.
  stack.settled(router.top!);
  expect(drawn()).toEqual(['B resting']);
});

test('a sheet covers nothing', async () => {
  void router.push(A());
  await frame();
  void router.pushSheet(page, null);
  await frame();
  settleAll();
  expect(stack.isCovered(0)).toBe(false);
  void router.push(C());
  await frame();
  settleAll();
  // The sheet still lies between, yet C, a resting page, covers everything below it.
  expect(stack.isCovered(0)).toBe(true);
});

test('a page that is soon complete is drawn complete; a slow one is not waited for', async () => {
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const complete: AnyPage = { ...page, createState: ({ drawWhen }) => drawWhen(answered) };
  router.findPage = ({ name }) => (name === 'A' ? page : complete);
  void router.push(A());
  await frame();
  settleAll();
  void router.push(B());
  await frame();
  expect(drawn()).toEqual(['A resting']);
  // A second tap on the page below must not open another one.
  expect(stack.isMoving).toBe(true);
  answer();
  await frame();
  expect(drawn()).toEqual(['A resting', 'B entering']);

  router.findPage = () => ({
    ...page,
    // This promise never settles, so only the time limit of 50 ms lets C in.
    createState: ({ drawWhen }) => drawWhen(new Promise(() => {})),
  });
  void router.push(C());
  await frame();
  // Two tasks may pass sooner than that limit, hence the polling.
  await expect.poll(drawn).toContain('C entering');
});
