/*
 * Tests `askThread` with a hand-made thread that records the questions posted to it and does
 * nothing by itself. The test thus decides when an answer or an error arrives, and in which order.
 */
import { expect, test } from 'vitest';
import { askThread } from './own-thread';

/** Answers by hand. */
class MadeUpThread {
  readonly asked: { id: number; asked: string }[] = [];
  isEnded = false;
  onmessage: (event: { data: unknown }) => void = () => {};
  onerror: (event: { message: string }) => void = () => {};
  postMessage(question: { id: number; asked: string }) {
    this.asked.push(question);
  }
  terminate() {
    this.isEnded = true;
  }
}

test('each question gets its own answer; a thread that breaks fails all of them, the next begins anew', async () => {
  const threads: MadeUpThread[] = [];
  const ask = askThread<string, string>(() => {
    const thread = new MadeUpThread();
    threads.push(thread);
    return thread as unknown as Worker;
  });

  const answers = ['a', 'b'].map(ask);
  const [first] = threads;
  // Answered backwards, "b" (id 2) before "a" (id 1): the results still come out as "a!", "b!",
  // because answers are matched by id and not by arrival.
  for (const { id, asked } of first!.asked.toReversed()) {
    first!.onmessage({ data: { id, answer: `${asked}!` } });
  }
  expect(await Promise.all(answers)).toEqual(['a!', 'b!']);

  const lost = ['c', 'd'].map(ask);
  first!.onerror({ message: 'no memory' });
  for (const answer of lost) await expect(answer).rejects.toThrow('no memory');
  expect(first!.isEnded).toBe(true);

  const next = ask('e');
  // The error made `askThread` forget its thread, so "e" begins a second one. Ids count on across
  // threads, here to 5, so the test reads the id from the recorded question.
  expect(threads).toHaveLength(2);
  threads[1]!.onmessage({ data: { id: threads[1]!.asked[0]!.id, answer: 'e!' } });
  expect(await next).toBe('e!');
});
