// The page of `npm run dev` asks the farm beside it for its settings: they hold the farm's addresses.
export default {
  '^/.*settings\\.json$': {
    target: process.env.FARM,
    changeOrigin: true,
    rewrite: () => '/settings.json',
  },
};
