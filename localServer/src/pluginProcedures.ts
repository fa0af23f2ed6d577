/*
 * Connects the marketplace and capability procedures to the plugin functions, which do the work on
 * the world. Only removal has steps of its own here.
 */
import { done, signedIn } from './context';
import { install, marketplaceCatalog, pluginPreview, removeServers, setParts } from './plugins';

const { capabilities, marketplace } = signedIn;

export const pluginProcedures = {
  marketplace: {
    catalog: marketplace.catalog.handler(({ context: { world } }) =>
      marketplaceCatalog(world.plugins),
    ),
  },
  capabilities: {
    list: capabilities.list.handler(({ context: { world } }) => [
      ...world.plugins.installs.values(),
    ]),
    install: capabilities.install.handler(({ context: { world, spaceId }, input }) =>
      install(world, spaceId, input),
    ),
    pluginParts: capabilities.pluginParts.handler(({ context: { world }, input }) => ({
      install: setParts(world, input.id, input.parts),
    })),
    pluginPreview: capabilities.pluginPreview.handler(({ context: { world }, input }) =>
      pluginPreview(world.plugins, input.source),
    ),
    remove: capabilities.remove.handler(({ context: { world }, input }) => {
      // The servers are stored apart from the install and would outlive it without this step. An
      // unknown id changes nothing and still answers as done.
      removeServers(world, input.id);
      world.plugins.installs.delete(input.id);
      return done;
    }),
  },
};
