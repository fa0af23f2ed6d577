// For other programs. The phone opens the door of each room by itself, to load no more than it uses.

export * from './appearance';
export * from './approvals';
export * from './attachments';
export * from './avatars';
export * from './calls';
export * from './chats';
export * from './composer';
export * from './computer';
export * from './inbox';
export * from './markdown';
export * from './messages';
export * from './monitoring';
export * from './pages';
export * from './routines';
export * from './runs';
export * from './server';
export * from './signIn';
export * from './skills';
export * from './spaces';
export * from './state';
export * from './text';
export * from './thread';
export * from './voice';
