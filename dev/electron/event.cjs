/** An event whose listeners may prevent what follows it. */
const preventable = (details = {}) => ({
  ...details,
  defaultPrevented: false,
  preventDefault() {
    this.defaultPrevented = true;
  },
});

module.exports = { preventable };
