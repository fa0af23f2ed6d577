export { PeerChat as default } from '../messages/peerChatScreen';
