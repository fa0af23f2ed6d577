// For other programs. The phone opens the door of each room by itself, to load no more than it uses.

export * from './appearance';
export * from './approvals';
export * from './avatars';
export * from './chats';
export * from './computer';
export * from './markdown';
export * from './messages';
export * from './monitoring';
export * from './pages';
export * from './runs';
export * from './server';
export * from './signIn';
export * from './spaces';
export * from './state';
export * from './text';
export * from './thread';
