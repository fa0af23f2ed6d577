import {
  BotSchema,
  GroupSchema,
  MeSchema,
  ProductEventSchema,
  RunSchema,
  SpaceSchema,
  ThreadMessageSchema,
  ThreadSnapshotSchema,
  validated,
} from '@wemblix/schema';
import { aBot, aGroup, aMe, aMessage, anEvent, aRun, aSpace, aThread } from '.';

test('every sample record is valid', () => {
  validated(MeSchema, aMe());
  validated(BotSchema, aBot());
  validated(GroupSchema, aGroup());
  validated(SpaceSchema, aSpace());
  validated(ThreadMessageSchema, aMessage());
  validated(RunSchema, aRun());
  validated(ThreadSnapshotSchema, aThread({ messages: [aMessage()] }));
  validated(ProductEventSchema, anEvent({ type: 'thread.meta' }));
});
