/**
 * Routes: a name and typed arguments. They live apart from the pages that they open, so that any
 * page can open any other without importing it.
 */
export interface Route<Args = unknown, Result = unknown> {
  /** Null for sheets, which lie over a page. */
  readonly name: string | null;
  readonly args: Args;
  /** Never set: it carries the type of what the page is popped with. */
  readonly result?: Result;
}

// biome-ignore lint/complexity/noBannedTypes: "{}" is what tells optional arguments from required ones
type Arguments<Given> = {} extends Given ? [given?: Given] : [given: Given];

export interface RouteType<Args, Result = void, Given = Args> {
  /** Builds the route that is handed to the navigator. */
  (...given: Arguments<Given>): Route<Args, Result>;
  readonly routeName: string;
}

/**
 * One line of the route table. `Given` are the arguments as callers write them; what they leave out
 * comes from `defaults`.
 */
export function route<Args extends object = object, Result = void, Given = Args>(
  routeName: string,
  defaults?: Partial<Args>,
): RouteType<Args, Result, Given> {
  const build = (given?: Given) => ({
    name: routeName,
    args: { ...defaults, ...given } as unknown as Args,
  });
  return Object.assign(build, { routeName }) as RouteType<Args, Result, Given>;
}

/** `SearchRouteArgs{key: null, isAddMode: false, collectionId: null}`, for the log. */
export function describeArgs(route: Route): string {
  const fields = Object.entries(route.args as object).map(
    ([name, value]) => `${name}: ${describeValue(value)}`,
  );
  return `${route.name}Args{${['key: null', ...fields].join(', ')}}`;
}

/** Records may hold passwords of connections, so only plain values are written out. */
function describeValue(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(describeValue).join(', ')}]`;
  return typeof value === 'object' && value !== null ? '{…}' : String(value);
}

/** Same page with the same arguments: lists and maps count by their content. */
export function sameRoute(one: Route, other: Route): boolean {
  return one.name === other.name && sameValue(one.args, other.args);
}

function sameValue(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (one instanceof Map && other instanceof Map) return sameValue([...one], [...other]);
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  const keys = Object.keys(one);
  return (
    Array.isArray(one) === Array.isArray(other) &&
    keys.length === Object.keys(other).length &&
    keys.every((key) => sameValue(one[key as never], other[key as never]))
  );
}
