/*
 * Serves the operator console from the platform data held in the world. The lists are cut into
 * pages of three by one helper, which passes the position along as a cursor. Moving a support
 * request changes the stored object, so later lists show its new status.
 */
import { signedIn } from './context';
import { notFound } from './world';

const { operator } = signedIn;

export const operatorProcedures = {
  operator: {
    overview: operator.overview.handler(({ context: { world } }) => world.platform.overview),
    tenants: operator.tenants.handler(({ context: { world }, input }) => {
      const { items: tenants, nextCursor } = page(world.platform.tenants, input.cursor);
      return { tenants, nextCursor };
    }),
    supports: operator.supports.handler(({ context: { world }, input }) => {
      // Filtering comes before paging, so a cursor counts positions among requests of this status.
      const ofStatus = world.platform.supports.filter(({ status }) => status === input.status);
      const { items: supports, nextCursor } = page(ofStatus, input.cursor);
      return { supports, nextCursor };
    }),
    moveSupport: operator.moveSupport.handler(({ context: { world }, input }) => {
      const support = world.platform.supports.find(({ id }) => id === input.id);
      if (!support) throw notFound('This request is gone');
      return Object.assign(support, { status: input.status });
    }),
  },
};

const PAGE_SIZE = 3;

/** The cursor is the index of the next item. */
function page<Item>(items: readonly Item[], cursor = '0') {
  // With four items, the first call ends at 3 and returns cursor '3'; the second ends at 6 and
  // returns null. Exactly three items give null at once, so no empty page follows.
  const end = Number(cursor) + PAGE_SIZE;
  return {
    items: items.slice(Number(cursor), end),
    nextCursor: end < items.length ? String(end) : null,
  };
}
