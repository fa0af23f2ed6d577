export { WalletSettings as default } from '../../vault/walletScreen';
