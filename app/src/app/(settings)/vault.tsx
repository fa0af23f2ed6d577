export { VaultScreen as default } from '../../vault/vaultScreen';
