/*
 * Checks three rules of the route table: defaults fill what a caller omits, each exported name
 * equals its routeName, and equality goes by the content of the arguments.
 */
import { expect, test } from 'vitest';
import { describeArgs, sameRoute } from '../app/route';
import * as routes from './routes';

test('what callers leave out has its default', () => {
  expect(routes.LocalFileShowRoute().args).toEqual({
    isScraper: false,
    isdelete: false,
    contentType: 'video',
  });
  expect(routes.AddSmbRoute({ isEdit: true, connectionId: 'x' }).args.contentType).toBe('video');
  expect(describeArgs(routes.SearchRoute())).toBe(
    'SearchRouteArgs{key: null, isAddMode: false, collectionId: null}',
  );
});

test('every route has the name of its class, and none is missing', () => {
  const all = Object.entries(routes);
  // Counts the runtime exports of the module, so adding a route means raising this number.
  expect(all).toHaveLength(63);
  for (const [name, type] of all) expect(type.routeName).toBe(name);
});

test('routes are equal by the content of their arguments', () => {
  const list = (genreIds: number[], isShowBack = false) =>
    routes.ListContentRoute({ mediaType: 'movie', title: '电影', genreIds, isShowBack });
  expect(sameRoute(list([1, 2]), list([1, 2]))).toBe(true);
  // The order of genreIds counts, so swapped genres make another route.
  expect(sameRoute(list([1, 2]), list([2, 1]))).toBe(false);
  expect(sameRoute(list([1]), list([1], true))).toBe(false);
});
